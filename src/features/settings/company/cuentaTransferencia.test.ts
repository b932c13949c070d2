/*
 * Follows one shop's bank data from the form to the message and the PDF that a customer receives.
 * One account is complete and the other has only its bank, so both answers of the check are seen.
 */
import { expect, it } from 'vitest'
import { leerPdf, tiendaDePrueba } from '#features/documents/pruebas'
import { faltaParaTransferir, mensajeTransferencia } from './cuentaTransferencia'
import { nuevoFormularioEmpresa } from './formularioEmpresa'
import { pdfTransferencia } from './pdfTransferencia'

it('tells a customer one account, and the shop what is missing of the other', async () => {
  await tiendaDePrueba({
    empresaNombre: 'La Esquina',
    empresaBancoNormal: 'BANCO DEL BAJÍO',
    empresaTitularNormal: 'Ana Torres',
    empresaClabeNormal: '012180001234567899',
    empresaBancoFiscal: 'OTRO BANCO',
  })
  const { datos } = nuevoFormularioEmpresa()
  // The weighted digits of this CLABE add up to 60, a multiple of ten, so nothing is missing.
  expect(faltaParaTransferir(datos, 'Normal')).toBeUndefined()
  expect(faltaParaTransferir(datos, 'Fiscal')).toContain('cuenta fiscal: Titular, CLABE')
  // Two neighbouring digits swapped, 89 for 98, bring the sum to 66, and the remainder of 6 gives
  // the mistake away.
  expect(faltaParaTransferir({ ...datos, clabeNormal: '012180001234567989' }, 'Normal')).toContain(
    'Un dígito no es correcto',
  )
  expect(mensajeTransferencia(datos, 'Normal')).toBe(
    'La Esquina — Cuenta personal. Adjunto los datos para transferencia.',
  )
  // The default name counts as no name, so the message begins with the account and has no dash
  // before it.
  const sinNombre = { ...datos, nombreEmpresa: 'Mi negocio' }
  expect(mensajeTransferencia(sinNombre, 'Normal')).toMatch(/^Cuenta personal\. /)
  const [anonima] = await leerPdf(await pdfTransferencia(sinNombre, 'Normal'))
  expect(anonima!.texto).not.toMatch(/mi negocio/i)
  // As it stands in the form, saved or not.
  const [hoja, otra] = await leerPdf(
    await pdfTransferencia({ ...datos, telefonoEmpresa: '3312345678' }, 'Normal'),
  )
  expect(hoja!.texto).toContain('012180001234567899')
  expect(hoja!.texto).toContain('Tel. 3312345678')
  // The other account's bank must not appear, and there must be no second page.
  expect([hoja!.texto.includes('OTRO BANCO'), otra]).toEqual([false, undefined])
})
