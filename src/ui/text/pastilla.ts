/** A small round button in a header that says in a word how something stands, and leads on. */
export const PASTILLA = {
  display: 'flex',
  alignItems: 'center',
  gap: 6,
  minHeight: 32,
  padding: '4px 10px',
  borderRadius: 16,
  fontSize: 13,
  fontWeight: 700,
  '&:focus-visible': { outline: '2px solid currentColor' },
  '@media (pointer: coarse)': { minHeight: 44 },
} as const
