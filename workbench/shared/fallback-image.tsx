import { useState, type ComponentProps, type ReactNode } from "react";

interface Props extends ComponentProps<"img"> {
  /** "" for a picture that there is none of. */
  src: string;
  /** In place of a picture that can't be shown. */
  fallback: ReactNode;
}

/** For a place that has something better to show than the mark of a broken picture. */
export function FallbackImage({ src, fallback, alt = "", ...image }: Props) {
  const [failed, setFailed] = useState("");
  if (!src || failed === src) return fallback;
  return <img loading="lazy" referrerPolicy="no-referrer" {...image} src={src} alt={alt} onError={() => setFailed(src)} />;
}
