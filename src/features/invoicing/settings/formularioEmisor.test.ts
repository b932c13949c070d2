/*
 * Runs the issuer's form against a cloud server started for each test, from typing through saving
 * to what the cloud then says of the shop. Each test gets a new account with the series FERR, a
 * new `EmisorFacturas` and an empty form, all set up in `beforeEach`. The server reads its time
 * from `ahora`, so a test moves that on instead of waiting for an activation. Two tests go round
 * the shared form: one checks how two answers are joined, the other begins a form of its own.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { Facturacion } from '#cloud/Facturacion'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { entrarDePrueba } from '#data/sync/pruebas'
import { buscar, registrar } from '#registry'
import { unirConfiguracion } from '../ConfiguracionFacturacion'
import { EmisorFacturas } from '../EmisorFacturas'
import {
  completarEmisor,
  type DatosEmisor,
  type FormularioEmisor,
  nuevoFormularioEmisor,
  olvidarSecretos,
} from './formularioEmisor'

let nube: ServidorNube
let negocio: string
/**
 * Isn't set back between tests; it only moves forward. `Date.UTC` counts months from zero, so 11
 * is December.
 */
let ahora = Date.UTC(2026, 11, 31, 18)
let formulario: FormularioEmisor

/**
 * 900 bytes lie within the 73 to 15,000 that the form takes. The type can stay empty, as the form
 * goes by name and length.
 */
const archivo = (nombre: string, bytes = 900) => ({ nombre, tipo: '', bytes: new Uint8Array(bytes) })
/**
 * The casts only quiet the compiler, which can't tie a name to its value here; files go through as
 * well. A field given as undefined is still passed on, which is how a case takes the key away
 * again.
 */
const llenar = (datos: Partial<DatosEmisor>) => {
  for (const [campo, valor] of Object.entries(datos)) formulario.cambiar(campo as 'rfc', valor as string)
}
/**
 * Passes every check although the RFC is in lower case and the key's ending in upper case. Each
 * refused case changes just one of these fields.
 */
const BUENOS = {
  rfc: 'eku9003173c9',
  razonSocial: 'Escuela Kemper Urgate',
  regimenFiscal: '601',
  codigoPostal: '72000',
  cer: archivo('a.cer'),
  key: archivo('A.KEY'),
  contrasena: ' Clave 1 ',
}

// The order counts: the server has to listen before signing in uses its address, and
// `EmisorFacturas` has to be registered before the form is made, which looks it up for its first
// values.
beforeEach(async () => {
  nube = new ServidorNube({ reloj: () => ahora })
  await nube.escuchar()
  negocio = crearCuenta(nube.nube, {
    correo: 'ana@x.mx',
    contrasena: 'secreta123',
    negocio: 'Ferretería',
  }).negocio
  new Facturacion(nube.nube.almacen, negocio).guardar({ serie: 'FERR' })
  await entrarDePrueba(nube.url)
  registrar('EmisorFacturas', new EmisorFacturas())
  formulario = nuevoFormularioEmisor()
})
afterEach(() => nube.cerrar())

it('hands certificate, key and password to the cloud, and keeps none of them', async () => {
  // A half-typed RFC must survive the cloud's answer, while the untouched series is filled from
  // it.
  llenar({ rfc: 'eku9' })
  await completarEmisor(formulario)
  expect([formulario.datos.serie, formulario.datos.rfc]).toEqual(['FERR', 'eku9'])
  llenar(BUENOS)
  expect(await formulario.guardar()).toEqual({ conCsd: true })
  olvidarSecretos(formulario)
  expect(formulario.datos).toMatchObject({ cer: undefined, key: undefined, contrasena: '' })
  // Stands for the seconds that the activation takes; read after that, the shop counts as
  // configured.
  ahora += 3000
  expect(await buscar('EmisorFacturas').leer()).toMatchObject({
    configurada: true,
    serie: 'FERR',
    rfc: 'EKU9003173C9',
    razonSocial: 'ESCUELA KEMPER URGATE',
  })
  // A new series alone needs no certificate.
  llenar({ serie: 'b' })
  // The secrets were cleared above, so `enviar` skips the certificate and sends only the settings.
  expect(await formulario.guardar()).toEqual({ conCsd: false })
  expect(buscar('EmisorFacturas').configuracion?.serie).toBe('B')
})

it('keeps the series that the cloud has where somebody is faster than its answer, and asks for one that was cleared', async () => {
  // The cloud hasn't been asked yet, so the form's `completar` step reads it during saving and
  // fills in FERR before anything is sent.
  llenar(BUENOS)
  expect(await formulario.guardar()).toEqual({ conCsd: true })
  expect([buscar('EmisorFacturas').configuracion?.serie, formulario.datos.serie]).toEqual(['FERR', 'FERR'])
  llenar({ serie: '' })
  expect(await formulario.guardar()).toBeUndefined()
  expect(formulario.falla?.campo).toBe('serie')
})

// The file of 72 bytes is one short of the smallest allowed. The last case is the only one that
// the form's own checks let pass: the cloud refuses that password, and `enviar` turns its error
// into a failure of the field.
it.each<[string, Partial<DatosEmisor>]>([
  ['rfc', { rfc: 'EKU' }],
  ['razonSocial', { razonSocial: 'MI TIENDA, S.A. DE C.V.' }],
  ['razonSocial', { razonSocial: 'Mi Tienda S de RL de CV' }],
  ['regimenFiscal', { regimenFiscal: '' }],
  ['codigoPostal', { codigoPostal: '7200' }],
  ['key', { key: undefined }],
  ['cer', { cer: archivo('a.pem') }],
  ['cer', { cer: archivo('a.cer', 72) }],
  ['contrasena', { contrasena: '' }],
  ['contrasena', { contrasena: 'mala' }],
])('sends nothing that the tax authority would refuse: %s', async (campo, datos) => {
  await completarEmisor(formulario)
  llenar({ ...BUENOS, ...datos })
  expect(await formulario.guardar()).toBeUndefined()
  expect(formulario.falla?.campo).toBe(campo)
  // Holds for the refused password too, because the certificate goes out before the settings and
  // its refusal stops both.
  expect(new Facturacion(nube.nube.almacen, negocio).estado(ahora)).toBe('')
})

it.each(['GET /v1/servicios', 'GET /v1/facturacion'])(
  'still knows that the shop can invoice, and who it is, where %s has no answer',
  async ruta => {
    await completarEmisor(formulario)
    llenar(BUENOS)
    await formulario.guardar()
    ahora += 3000
    const antes = await buscar('EmisorFacturas').leer()
    expect(antes).toMatchObject({ configurada: true, codigoPostal: '72000', ambiente: 'pruebas' })
    // Fails only after a complete reading, as there must be something known to fall back on.
    nube.fallar({ ruta, estado: 500 })
    expect(await buscar('EmisorFacturas').leer()).toMatchObject({ ...antes })
  },
)

// The data that come with the service win as a whole: with only a name in them the RFC stays empty
// and isn't borrowed from the other answer, which could pair one taxpayer's name with another's
// number.
it.each([
  [{ razon_social: 'NUEVA' }, { rfc: '', razonSocial: 'NUEVA' }],
  [undefined, { rfc: 'EKU9003173C9', razonSocial: 'VIEJA' }],
])('of two answers %j says who the shop is', (datos, esperado) => {
  const facturacion = { serie: 'B', ambiente: 'production', rfc: 'EKU9003173C9', razon_social: 'VIEJA' }
  const servicios = { servicios: [{ servicio: 'facturacion', estado: 'activo', datos }] }
  expect(unirConfiguracion(facturacion, servicios)).toMatchObject({
    configurada: true,
    ambiente: 'produccion',
    serie: 'B',
    ...esperado,
  })
})

it('begins with the tax number that the shop prints on its papers, until the cloud knows another one', async () => {
  await registrar('PreferenciasApp', new PreferenciasApp()).cambiar({ empresaRfcFiscal: 'EKU9003173C9' })
  const de = nuevoFormularioEmisor()
  await completarEmisor(de)
  // Filling a field from the cloud or from the preferences doesn't count as an edit, so the next
  // answer may still replace it.
  expect([de.datos.rfc, de.tocado]).toEqual(['EKU9003173C9', false])
  new Facturacion(nube.nube.almacen, negocio).guardar({ serie: 'FERR', rfc: 'XIA190128J61' })
  await completarEmisor(de)
  expect(de.datos.rfc).toBe('XIA190128J61')
})
