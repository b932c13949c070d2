/** A text that may be HTML from anywhere: nothing in it can run, and its links open outside. */
export function TextoHtml(_props: {
  texto: string | undefined
  alTocar?: () => unknown
  className?: string
}) {
  return null
}
