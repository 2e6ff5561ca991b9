import { useState, type ComponentProps, type ReactNode } from "react";

interface Props extends ComponentProps<"img"> {
  /** "" for a picture that there is none of. */
  src: string;
  /** In place of a picture that can't be shown. */
  fallback: ReactNode;
}

/** A picture from an address that may no longer answer: never the browser's sign for a broken one. */
export function FallbackImage({ src, fallback, alt = "", ...image }: Props) {
  const [failed, setFailed] = useState("");
  if (!src || failed === src) return fallback;
  return <img loading="lazy" referrerPolicy="no-referrer" {...image} src={src} alt={alt} onError={() => setFailed(src)} />;
}
