const REGIMEN =
  /[\s,]+(S\.?\s?A\.?(\s?P\.?\s?I\.?)?(\s?B\.?)?(\s?S\.?)?|S\.?\s?DE\s?R\.?\s?L\.?|S\.?\s?C\.?|A\.?\s?C\.?)(\s+DE\s+C\.?\s?V\.?)?\s*$/i

/** The tax authority has companies without "S.A. de C.V." behind their names, and refuses them with it. */
export const llevaRegimenSocietario = (nombre: string, rfc: string): boolean =>
  rfc.trim().length === 12 && REGIMEN.test(nombre)
