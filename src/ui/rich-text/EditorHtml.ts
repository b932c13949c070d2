import { vistaPerezosa } from '../vistaPerezosa'

/** Its code is heavy, and such texts are mostly read: it comes when somebody edits one. */
export const EditorHtml = vistaPerezosa(
  async () => (await import('./EditorDescripcionHtml')).EditorDescripcionHtml,
)
