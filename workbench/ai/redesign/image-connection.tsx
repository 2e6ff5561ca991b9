/** The connection of the image redesign to its models. */
export function ImageConnectionPanel() {
  return null;
}
