/*
 * Checks what is read out of a tax certificate, first from plain text and then from a PDF made for
 * the test. A company and a person are both tried, because their names stand under different
 * labels.
 */
import { expect, it } from 'vitest'
import { CARTA, documento } from '#business/paper/motor'
import { tiendaDePrueba } from '#features/documents/pruebas'
import { leerConstanciaFiscalPdf, leerTextoConstancia } from './constanciaFiscal'

/**
 * "Régimen Capital" ends the name, so the kind of company stays out of it. The postal code follows
 * its colon without a space here and with one below.
 */
const EMPRESA = `CÉDULA DE IDENTIFICACIÓN FISCAL Datos de Identificación del Contribuyente: RFC: FNO010203AB1
  Denominación/Razón Social: FERRETERIA DEL NORTE Régimen Capital: SOCIEDAD ANONIMA DE CAPITAL VARIABLE
  Datos del domicilio registrado Código Postal:72400 Tipo de Vialidad: CALLE
  Regímenes: Régimen Fecha Inicio Fecha Fin Régimen General de Ley Personas Morales 01/01/2010`

/**
 * The name comes in three parts that have to be joined, and the mixed case of the mail must come
 * out in small letters.
 */
const PERSONA = `RFC: RUAA800101XX2 CURP: RUAA800101MPLZNN00 Nombre (s): ANA MARIA Primer Apellido: RUIZ
  Segundo Apellido: LARA Fecha inicio de operaciones: 01 DE ENERO DE 2015 Código Postal: 72000
  Correo Electrónico: Ana@Correo.mx
  Regímenes: Régimen de las Personas Físicas con Actividades Empresariales y Profesionales 01/01/2015`

it.each([
  [
    EMPRESA,
    {
      rfc: 'FNO010203AB1',
      nombre: 'FERRETERIA DEL NORTE',
      codigoPostalFiscal: '72400',
      regimenFiscal: '601',
      email: '',
      usoCfdiSugerido: 'G03',
    },
  ],
  [
    PERSONA,
    {
      rfc: 'RUAA800101XX2',
      nombre: 'ANA MARIA RUIZ LARA',
      codigoPostalFiscal: '72000',
      regimenFiscal: '612',
      email: 'ana@correo.mx',
      usoCfdiSugerido: 'G03',
    },
  ],
  ['Factura de luz', undefined],
])('reads who it belongs to out of %.20s', (texto, datos) =>
  expect(leerTextoConstancia(texto)).toEqual(datos),
)

it('suggests a use that goes with the regime', () => {
  // The dot doesn't match a line break, so just the regime is replaced and the RFC stays readable.
  // G03 doesn't go with 616, which leaves S01.
  const jubilada = PERSONA.replace(/Régimen de las.*/, 'Sin obligaciones fiscales 01/01/2015')
  expect(leerTextoConstancia(jubilada)).toMatchObject({ regimenFiscal: '616', usoCfdiSugerido: 'S01' })
})

it('reads the text of a PDF', async () => {
  await tiendaDePrueba()
  // The certificate is printed and read back, so the patterns meet text as a PDF yields it.
  const pdf = await documento(
    { ...CARTA, margenes: [40, 40, 40, 40] },
    { cuerpo: [{ text: EMPRESA }] },
    { titulo: 'Constancia' },
  )
  expect(await leerConstanciaFiscalPdf(pdf)).toMatchObject({ rfc: 'FNO010203AB1', regimenFiscal: '601' })
})
