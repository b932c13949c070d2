/*
 * Runs the legal service against a cloud server started for each test, with an account signed in
 * that has accepted nothing yet. Questions are answered by closing their entry on the navigation
 * stack, as true or undefined, and the outcome is read from the service's state, the banner or the
 * server's table of acceptances.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { agregarVendedorLocal } from '#data/session/UsuariosLocales'
import { entrarDePrueba } from '#data/sync/pruebas'
import { abrirRuta, limpiarYAbrirRuta, navegador } from '#nav/routes/navegador'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { ServicioLegal } from './ServicioLegal'

let servidor: ServidorNube
// The account must exist before the device signs in, and it is made with no accepted documents so
// that some are pending. The clock reads Date.now at each call, so a faked date reaches the server
// as well.
beforeEach(async () => {
  servidor = new ServidorNube({ reloj: () => Date.now() })
  await servidor.escuchar()
  crearCuenta(servidor.nube, {
    correo: 'ana@x.mx',
    contrasena: 'secreta123',
    negocio: 'Abarrotes Ana',
    documentos: [],
  })
  await entrarDePrueba(servidor.url)
  void limpiarYAbrirRuta('/')
})
afterEach(() => {
  vi.useRealTimers()
  return servidor.cerrar()
})

const NADA_PENDIENTE = {
  estado: 200,
  cuerpo: new TextEncoder().encode('{"documentos":[]}'),
  encabezados: {},
}

/**
 * The dialog is imported only when needed and opens after a request, so its entry has to be waited
 * for.
 */
const pregunta = () => vi.waitUntil(() => navegador.pila.find(({ esPagina }) => !esPagina), 10_000)

it('who goes on without the new documents is left in peace, and accepts them when he wants to', async () => {
  const legal = new ServicioLegal()
  legal.recibirCodigoLegal('legal_pendiente')
  navegador.cerrarEntrada(await pregunta(), undefined)
  await vi.waitUntil(() => avisos.banner?.titulo === 'Políticas')
  // The spy starts after the first refusal, so zero calls prove that the second code falls within
  // the quiet hour and looks nothing up.
  const pedidas = vi.spyOn(plataforma().http, 'pedir')
  legal.recibirCodigoLegal('legal_pendiente')
  expect([legal.estadoLegal, pedidas.mock.calls.length]).toEqual(['pendiente', 0])

  const revision = legal.mostrarLegales()
  navegador.cerrarEntrada(await pregunta(), true)
  await revision
  expect(legal.estadoLegal).toBe('alDia')
  expect(servidor.nube.almacen.todas('SELECT documento FROM aceptados')).toHaveLength(2)
})

it('who reads the documents for an hour accepts them all the same', async () => {
  const legal = new ServicioLegal()
  const revision = legal.mostrarLegales()
  const abierta = await pregunta()
  // Only Date jumps by an hour; the timers that the waiting relies on keep running. The acceptance
  // has to renew the session first to get through.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 })
  navegador.cerrarEntrada(abierta, true)
  await revision
  expect(servidor.nube.almacen.todas('SELECT documento FROM aceptados')).toHaveLength(2)
})

it('what one account put off nobody asks of the next one, whose own documents are looked up', async () => {
  // Away from the home page the question is held back, and only a banner announces it.
  void abrirRuta('/consola-sistema')
  const legal = new ServicioLegal()
  const pedir = vi.spyOn(plataforma().http, 'pedir')
  const aplazada = legal.revisarLegales()
  await vi.waitUntil(() => avisos.banner?.mensaje.startsWith('Hay documentos nuevos'))

  // Starting over changes the round number. When the home page later releases the question that
  // was put off, it finds another number and ends without opening a dialog.
  legal.reiniciarLegales()
  pedir.mockResolvedValue(NADA_PENDIENTE)
  await legal.revisarLegales()
  void limpiarYAbrirRuta('/')
  await aplazada
  expect([legal.estadoLegal, navegador.pila.every(({ esPagina }) => esPagina)]).toEqual(['alDia', true])
  pedir.mockRestore()
}, 15_000)

it('whoever wants to accept what another device has accepted meanwhile reads that nothing is left to do', async () => {
  const legal = new ServicioLegal()
  legal.estadoLegal = 'pendiente'
  // The state says pending while the server answers with an empty list, as after an acceptance
  // elsewhere.
  const pedir = vi.spyOn(plataforma().http, 'pedir').mockResolvedValue(NADA_PENDIENTE)
  await legal.mostrarLegales()
  expect([legal.estadoLegal, avisos.banner?.mensaje]).toEqual([
    'alDia',
    'Documentos aceptados. Ya puedes sincronizar con la nube.',
  ])
  pedir.mockRestore()
})

it('a seller who works through the owner’s session reads who must accept them', async () => {
  await buscar('ServicioSesion').cambiarPin('4321')
  await agregarVendedorLocal('lupita', '1234')
  // From here on the session isn't his own account, so the same code leads to the owner's state
  // and a notice instead of a question.
  await buscar('ServicioSesion').entrarConPin('lupita', '1234')
  const legal = new ServicioLegal()
  legal.recibirCodigoLegal('legal_pendiente')
  expect([legal.estadoLegal, avisos.banner?.mensaje]).toEqual([
    'pendienteDueno',
    expect.stringContaining('El dueño del negocio debe aceptar'),
  ])
})
