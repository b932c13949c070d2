import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { entrarDePrueba } from '#data/sync/pruebas'
import { limpiarYAbrirRuta, navegador } from '#nav/routes/navegador'
import { plataforma } from '#platform/Plataforma'
import { avisos } from '#ui/dialogs/avisos'
import { ServicioLegal } from './ServicioLegal'

const servidor = new ServidorNube()
beforeEach(async () => {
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
afterEach(() => servidor.cerrar())

const pregunta = () => vi.waitUntil(() => navegador.pila.find(({ esPagina }) => !esPagina), 10_000)

it('who goes on without the new documents is left in peace, and accepts them when he wants to', async () => {
  const legal = new ServicioLegal()
  legal.recibirCodigoLegal('legal_pendiente')
  navegador.cerrarEntrada(await pregunta(), undefined)
  await vi.waitUntil(() => avisos.banner?.titulo === 'Políticas')
  const pedidas = vi.spyOn(plataforma().http, 'pedir')
  legal.recibirCodigoLegal('legal_pendiente')
  expect([legal.estadoLegal, pedidas.mock.calls.length]).toEqual(['pendiente', 0])

  const revision = legal.mostrarLegales()
  navegador.cerrarEntrada(await pregunta(), true)
  await revision
  expect(legal.estadoLegal).toBe('alDia')
  expect(servidor.nube.almacen.todas('SELECT documento FROM aceptados')).toHaveLength(2)
})
