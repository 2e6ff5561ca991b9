/** The sizes and materials with which a publish task was submitted. */
export function PublishSizeSummary(_props: { taskId: string }) {
  return null;
}
