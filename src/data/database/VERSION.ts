/** Which tables a file of today has. Each new step of `esquema` raises it. */
export const VERSION = 35
