/*
 * Lets the user mark areas on a picture and exports the marks as a mask. Pointer events build a
 * current stroke, which joins the finished strokes on release; undo and redo move strokes between
 * two lists. An effect repaints the canvas after each change. Strokes are kept in pixels of the
 * picture, so resizing the page changes only the display. The owner reads or clears the marks
 * through the ref and does the erasing itself.
 */
import { Button, Slider } from "antd";
import { useEffect, useImperativeHandle, useRef, useState, type PointerEvent, type Ref } from "react";
import { beginStroke, displaySize, maskDataUrl, MASK_TOOLS, paintMaskStrokes, type MaskStroke, type MaskTool, type Size } from "./mask-strokes";

export interface MaskEditorHandle {
  /** A PNG data address, or null when there is nothing to erase. */
  exportMaskDataUrl(): string | null;
  /**
   * Drops the redo list and a stroke in progress along with the marks.
   */
  reset(): void;
}

interface Props {
  ref: Ref<MaskEditorHandle>;
  applying: boolean;
  imageUrl: string;
  onEraseSelected: () => void;
}

/**
 * The finished strokes are the whole truth about the mask; the canvas is only painted from them
 * and never read back.
 */
interface Drawing {
  strokes: readonly MaskStroke[];
  /** Taken back, the latest last. */
  undone: readonly MaskStroke[];
  /** Under the pointer. */
  current: MaskStroke | null;
}

const NO_DRAWING: Drawing = { strokes: [], undone: [], current: null };

/**
 * The marks are half transparent so the picture shows through. The erase colour has to be fully
 * opaque, because with destination-out a weaker one would leave part of the mark standing.
 */
const MARKS = { add: "rgba(19, 194, 194, 0.48)", erase: "rgba(0, 0, 0, 1)", transparentErase: true };

/** Marks areas of a picture. What is erased with the marks is up to the owner. */
export function PackMaskEditor({ ref, applying, imageUrl, onEraseSelected }: Props) {
  const area = useRef<HTMLDivElement>(null);
  const canvas = useRef<HTMLCanvasElement>(null);
  // Unset until the picture has loaded. Until then there is no canvas, no stroke can begin and the
  // export gives null.
  const [natural, setNatural] = useState<Size>();
  const [areaWidth, setAreaWidth] = useState(0);
  const [tool, setTool] = useState<MaskTool>("brush");
  // In pixels of the screen, as the slider shows it; press converts it to pixels of the picture.
  const [brushSize, setBrushSize] = useState(40);
  // One state, changed step by step: a quick release finds every point of the moves before it.
  const [{ strokes, undone, current }, draw] = useState(NO_DRAWING);
  const shown = natural && displaySize(natural, areaWidth, window.innerHeight);

  const reset = () => draw(NO_DRAWING);
  // There is no dependency list, so the handle is renewed after each render and exports the
  // strokes of that render. A fixed handle would keep exporting the empty first drawing.
  useImperativeHandle(ref, () => ({
    exportMaskDataUrl: () => (natural ? maskDataUrl(strokes, natural) : null),
    reset,
  }));

  useEffect(() => {
    if (!area.current) return undefined;
    const observer = new ResizeObserver(([entry]) => setAreaWidth(entry?.contentRect.width ?? 0));
    observer.observe(area.current);
    return () => observer.disconnect();
  }, []);

  // Repaints everything from the start, since an erasing stroke or an undo cannot be applied to
  // the finished image alone. The current stroke comes last, as it will once released. The run
  // after natural is set finds the canvas already mounted.
  useEffect(() => {
    const surface = canvas.current?.getContext("2d");
    if (!surface || !natural) return;
    surface.clearRect(0, 0, natural.width, natural.height);
    paintMaskStrokes(surface, current ? [...strokes, current] : strokes, MARKS);
  }, [strokes, current, natural]);

  const pointOf = (event: PointerEvent<HTMLCanvasElement>) => {
    const box = event.currentTarget.getBoundingClientRect();
    // Limits the position to the canvas, then scales it to the picture: 250 along a box of 500 for
    // a picture 1000 wide gives 500. A pointer dragged outside therefore draws along the edge.
    const along = (distance: number, length: number, full: number) =>
      (Math.min(length, Math.max(0, distance)) / length) * full;
    return {
      x: along(event.clientX - box.left, box.width, event.currentTarget.width),
      y: along(event.clientY - box.top, box.height, event.currentTarget.height),
    };
  };

  const press = (event: PointerEvent<HTMLCanvasElement>) => {
    // No new stroke begins while the marks are being applied.
    if (applying || !natural || !shown) return;
    event.preventDefault();
    // With the capture, moves and the release still arrive here when the pointer leaves the
    // canvas, so a stroke does not remain open.
    event.currentTarget.setPointerCapture(event.pointerId);
    // Keeps the brush as wide on screen as the slider says. For a picture 1640 wide shown at 820,
    // size 40 becomes 80 pixels of the picture.
    const stroke = beginStroke(tool, pointOf(event), (brushSize * natural.width) / shown.width);
    draw((drawing) => ({ ...drawing, current: stroke }));
  };
  const move = (event: PointerEvent<HTMLCanvasElement>) => {
    // Worked out before the update is queued, because currentTarget is valid only while the event
    // is being handled.
    const point = pointOf(event);
    draw((drawing) => {
      const stroke = drawing.current;
      // Without a pressed pointer the same object is returned, so mere hovering changes nothing.
      return stroke ? { ...drawing, current: { ...stroke, points: [...stroke.points, point] } } : drawing;
    });
  };
  // A new stroke empties the redo list, since undone strokes no longer follow from what is drawn.
  // A cancelled pointer also ends up here and keeps what was drawn so far.
  const release = () =>
    draw((drawing) => (drawing.current ? { ...NO_DRAWING, strokes: [...drawing.strokes, drawing.current] } : drawing));

  // Moves the last stroke to the end of undone. From strokes A, B two undos leave undone as B, A,
  // so redo brings back A first and then B. With an empty list slice gives nothing and both lists
  // keep their content.
  const undo = () =>
    draw((drawing) => ({ ...drawing, strokes: drawing.strokes.slice(0, -1), undone: [...drawing.undone, ...drawing.strokes.slice(-1)] }));
  const redo = () =>
    draw((drawing) => ({ ...drawing, strokes: [...drawing.strokes, ...drawing.undone.slice(-1)], undone: drawing.undone.slice(0, -1) }));

  return (
    <div>
      <div className="mask-editor-toolbar">
        <div role="group" aria-label="选区工具">
          {MASK_TOOLS.map(({ key, caption }) => (
            <Button
              key={key}
              type={tool === key ? "primary" : "default"}
              aria-pressed={tool === key}
              disabled={applying}
              onClick={() => setTool(key)}
            >
              {caption}
            </Button>
          ))}
        </div>
        <div role="group" aria-label="选区操作">
          <Button disabled={applying || !strokes.length} onClick={undo}>
            撤销
          </Button>
          <Button disabled={applying || !undone.length} onClick={redo}>
            重做
          </Button>
          <Button disabled={applying || !strokes.length} onClick={reset}>
            清空
          </Button>
          <Button type="primary" loading={applying} disabled={!strokes.length} onClick={onEraseSelected}>
            擦除选中
          </Button>
        </div>
      </div>
      <div className="mask-editor-brush">
        {(tool === "brush" || tool === "eraser") && (
          <>
            <span>画笔大小</span>
            {/* The size stands beside it. While the kit's own bubble is open, Escape would not reach the dialog. */}
            <Slider min={5} max={100} value={brushSize} disabled={applying} tooltip={{ formatter: null }} onChange={setBrushSize} />
            <span>{brushSize}px</span>
          </>
        )}
      </div>
      <div className="mask-editor-area" ref={area}>
        <div className="mask-editor-picture" style={shown}>
          <img
            src={imageUrl}
            alt="待擦除图片"
            draggable={false}
            style={shown}
            onLoad={({ currentTarget }) => setNatural({ width: currentTarget.naturalWidth, height: currentTarget.naturalHeight })}
          />
          {natural && (
            <canvas
              ref={canvas}
              width={natural.width}
              height={natural.height}
              onPointerDown={press}
              onPointerMove={move}
              onPointerUp={release}
              onPointerCancel={release}
            />
          )}
        </div>
      </div>
    </div>
  );
}
