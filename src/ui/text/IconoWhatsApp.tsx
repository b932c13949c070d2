/**
 * Draws a speech bubble with a handset in it as a single SVG path, by default in the colour of the
 * surrounding text.
 */
const BURBUJA =
  'M224 52A204 204 0 0 0 48 358L30 482l121-31A204 204 0 1 0 224 52zm0 38a166 166 0 1 1-78 313l-8-4-62 16 9-65-5-9A166 166 0 0 1 224 90z'
/**
 * Begins with an absolute `M`, so it can follow the bubble in one path; `evenodd` fills it again
 * inside the bubble's hole.
 */
const AURICULAR =
  'M300.9 288.4c-11.8 0-23.2-1.9-33.9-5.4-3.4-1.2-7.1-.3-9.7 2.3l-15.1 18.9c-27.2-13-52.6-37.4-66.1-65.6l18.7-15.9c2.6-2.7 3.4-6.4 2.3-9.8-3.6-10.7-5.4-22.1-5.4-33.9 0-5.2-4.3-9.5-9.5-9.5H149c-5.2 0-11.4 2.3-11.4 9.5 0 89.2 74.2 163.3 163.3 163.3 6.8 0 9.5-6 9.5-11.3v-33.1c0-5.2-4.3-9.5-9.5-9.5z'

/** Wherever a chat can be opened. */
export const IconoWhatsApp = ({
  tamano = 24,
  color = 'currentColor',
}: {
  tamano?: number
  color?: string
}) => (
  <svg viewBox="0 0 448 512" width={tamano} height={tamano} fill={color} role="img" aria-label="WhatsApp">
    <path fillRule="evenodd" d={BURBUJA + AURICULAR} />
  </svg>
)
