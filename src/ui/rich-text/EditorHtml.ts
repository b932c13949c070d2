import { lazy } from 'react'

/** Its code is heavy, and such texts are mostly read: it comes when somebody edits one. */
export const EditorHtml = lazy(async () => ({
  default: (await import('./EditorDescripcionHtml')).EditorDescripcionHtml,
}))
