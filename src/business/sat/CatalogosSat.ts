/** The tax authority's codes that invoices are made of. */

export interface ClaveSat {
  readonly clave: string
  readonly descripcion: string
}

/**
 * Without `orden` the order is that of `Object.keys`: whole numbers such as 601 ascending, other
 * keys as they are written. A code in `orden` that `pares` lacks would get an undefined
 * description, as the `!` silences the compiler.
 */
const claves = (pares: Readonly<Record<string, string>>, orden: readonly string[] = Object.keys(pares)) =>
  orden.map((clave): ClaveSat => ({ clave, descripcion: pares[clave]! }))

/**
 * `esFormaPagoCatalogo` accepts just these codes. '28' has no counterpart in `FORMA_SAT`, where
 * TARJETA gives '04'.
 */
export const formasPagoCobro: readonly ClaveSat[] = [
  { clave: '01', descripcion: 'Efectivo' },
  { clave: '03', descripcion: 'Transferencia electrónica' },
  { clave: '04', descripcion: 'Tarjeta de crédito' },
  { clave: '28', descripcion: 'Tarjeta de débito' },
]

/** How the shop is paid, as the tax authority calls it. */
export const FORMA_SAT = { EFECTIVO: '01', TRANSFERENCIA: '03', TARJETA: '04' } as const

/**
 * The name must match exactly: 'EFECTIVO' gives '01', 'efectivo' gives undefined.
 */
export const formaSatDe = (metodoPago: string): string | undefined =>
  (FORMA_SAT as Readonly<Record<string, string>>)[metodoPago]

export const metodosPago = claves({
  PUE: 'Pago en una sola exhibición',
  PPD: 'Pago en parcialidades o diferido',
})

/**
 * `clavesPropuestas` accepts the same codes by a pattern of its own, and puts '02' for others; a
 * code added here has to be added there too.
 */
export const objetosImpuesto: readonly ClaveSat[] = [
  { clave: '01', descripcion: 'No objeto de impuesto' },
  { clave: '02', descripcion: 'Sí objeto de impuesto' },
  { clave: '03', descripcion: 'Sí objeto, no desglose' },
  { clave: '04', descripcion: 'Sí objeto, no causa impuesto' },
]

/**
 * CP01 and CN01 belong to the catalogue, so that a stored one is recognised, but
 * `usosCfdiParaRegimen` offers them only when they are the current value.
 */
export const usosCfdi = claves({
  G01: 'Adquisición de mercancías',
  G02: 'Devoluciones, descuentos o bonificaciones',
  G03: 'Gastos en general',
  I01: 'Construcciones',
  I02: 'Mobilario y equipo de oficina por inversiones',
  I03: 'Equipo de transporte',
  I04: 'Equipo de cómputo y accesorios',
  I05: 'Dados, troqueles, moldes, matrices y herramental',
  I06: 'Comunicaciones telefónicas',
  I07: 'Comunicaciones satelitales',
  I08: 'Otra maquinaria y equipo',
  D01: 'Honorarios médicos, dentales y gastos hospitalarios',
  D02: 'Gastos médicos por incapacidad o discapacidad',
  D03: 'Gastos funerales',
  D04: 'Donativos',
  D05: 'Intereses reales efectivamente pagados por créditos hipotecarios (casa habitación)',
  D06: 'Aportaciones voluntarias al SAR',
  D07: 'Primas por seguros de gastos médicos',
  D08: 'Gastos de transportación escolar obligatoria',
  D09: 'Depósitos en cuentas para el ahorro, primas que tengan como base planes de pensiones',
  D10: 'Pagos por servicios educativos (colegiaturas)',
  S01: 'Sin efectos fiscales',
  CP01: 'Pagos',
  CN01: 'Nómina',
})

/**
 * Written as numbers, the keys still become strings, so `clave` is '601' and has to be compared as
 * text.
 */
export const regimenesFiscales = claves({
  601: 'General de Ley Personas Morales',
  603: 'Personas Morales con Fines no Lucrativos',
  605: 'Sueldos y Salarios e Ingresos Asimilados a Salarios',
  606: 'Arrendamiento',
  607: 'Régimen de Enajenación o Adquisición de Bienes',
  608: 'Demás ingresos',
  610: 'Residentes en el Extranjero sin Establecimiento Permanente en México',
  611: 'Ingresos por Dividendos (socios y accionistas)',
  612: 'Régimen de las Personas Físicas con Actividades Empresariales y Profesionales',
  614: 'Ingresos por intereses',
  615: 'Régimen de los ingresos por obtención de premios',
  616: 'Sin obligaciones fiscales',
  620: 'Sociedades Cooperativas de Producción que optan por diferir sus ingresos',
  621: 'Incorporación Fiscal',
  622: 'Actividades Agrícolas, Ganaderas, Silvícolas y Pesqueras',
  623: 'Opcional para Grupos de Sociedades',
  624: 'Coordinados',
  625: 'Régimen de las Actividades Empresariales con ingresos a través de Plataformas Tecnológicas',
  626: 'Régimen Simplificado de Confianza',
})

/**
 * Only codes named in the second argument get into the list, so a new reason goes in both places.
 */
export const motivosCancelacion = claves(
  {
    '01': 'Errores con relación (requiere folio fiscal sustituto)',
    '02': 'Errores sin relación',
    '03': 'No se llevó a cabo la operación',
    '04': 'Operación nominativa relacionada en factura global',
  },
  ['01', '02', '03', '04'],
)

/**
 * Compares exactly; callers trim, and change case where they need to, beforehand.
 */
export const enCatalogoSat = (catalogo: readonly ClaveSat[], clave: string): boolean =>
  catalogo.some(una => una.clave === clave)

/** What a drop-down offers: a value stored before stays visible although no catalogue has it. */
export function conValorGuardado(catalogo: readonly ClaveSat[], valor: string): readonly ClaveSat[] {
  const clave = valor.trim()
  // Callers may get the shared catalogue itself here, so they must not change it.
  if (!clave || enCatalogoSat(catalogo, clave)) return catalogo
  return [{ clave, descripcion: 'Valor guardado (no catálogo)' }, ...catalogo]
}

/**
 * Uses for natural persons, D01 to D10 and CN01. Upper case only, hence the conversion before the
 * test.
 */
const DE_PERSONAS = /^(D(0[1-9]|10)|CN01)$/
const REGIMENES_MORALES = ['601', '603', '620', '622', '623', '624']

/** Whether a receiver of that regime may ask for that use. What isn't known yet fits. */
export function usoCfdiCompatible(uso: string, regimen: string): boolean {
  const [clave, de] = [uso.trim().toUpperCase(), regimen.trim()]
  if (!clave || !de) return true
  // Comes before the general rule, which would let G03 pass for 616.
  if (de === '616') return clave === 'S01'
  // D01 is refused for 601 and passes for 612. A use that no catalogue has passes as well, since
  // only the listed pairs are excluded.
  return !(DE_PERSONAS.test(clave) && REGIMENES_MORALES.includes(de))
}

/** The uses offered for an invoice; `actual` stays among them. */
export function usosCfdiParaRegimen(regimen: string, actual: string): ClaveSat[] {
  // In the catalogue's spelling, so that a stored 'g03' is found as G03 and not added a second
  // time.
  const vigente = actual.trim().toUpperCase()
  // An unknown current value is put in front first, and the filter then keeps it by equality,
  // whatever the regime. With no regime, everything but CP01 and CN01 is offered.
  return conValorGuardado(usosCfdi, vigente).filter(
    ({ clave }) =>
      clave === vigente || (!['CP01', 'CN01'].includes(clave) && usoCfdiCompatible(clave, regimen)),
  )
}

export const esFormaPagoCatalogo = (clave: string) => enCatalogoSat(formasPagoCobro, clave.trim())
