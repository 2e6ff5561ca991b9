/** What anyone may fetch by its address, as from SHEIN's own file hosts. */
export interface PublicFile {
  contentType: string;
  content: Buffer;
}
