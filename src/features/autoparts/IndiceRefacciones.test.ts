/*
 * Checks sheets, equivalent codes, product links and lost sales against a test database that is
 * opened before each test. The tests save through the lists and then look at two sides: what the
 * lists answer, and what waits in the outbox for the cloud. Where storage itself matters, a second
 * index is loaded and asked instead of the first.
 */
import { beforeEach, expect, it } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { registrarOperacion } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { IndiceRefacciones, idDeEquivalente } from './IndiceRefacciones'
import { ListaRelaciones } from './ListaRelaciones'
import { obtenerVentasPerdidas } from './ListaVentasPerdidas'

let prueba: Awaited<ReturnType<typeof abrirBaseDePrueba>>
beforeEach(async () => {
  prueba = await abrirBaseDePrueba()
})

/**
 * Gathers the rows of all queued operations, oldest first.
 */
const subidas = async () =>
  (
    await prueba.base.consultar<{ payloadJson: string }>('SELECT payloadJson FROM outbox ORDER BY id')
  ).flatMap(({ payloadJson }) => JSON.parse(payloadJson).filas)

it('keeps one sheet for a product, and tells others only what it says', async () => {
  const indice = new IndiceRefacciones()
  const balata = { idUuid: nuevoUuid() }
  await indice.cargar()
  const guardar = (...cambio: Parameters<IndiceRefacciones['cambioFicha']>) =>
    registrarOperacion({ tipo: 'articulo.actualizar', descripcion: '', ...indice.cambioFicha(...cambio) })
  await guardar(balata, { numero_parte: 'gp-1593', especificaciones_tecnicas: { pines: 4 } })
  // The sheet as both people saw it; the two later changes start from this same state.
  const vista = indice.fichaDe(balata)!
  // The exact comparison matters: defaults such as the guarantee must not be sent for a new sheet.
  // The part number was given in small letters and is kept in capitals.
  const [{ campos, id }] = await subidas()
  expect(campos).toEqual({
    clave: `refaccion.ficha.${id}`,
    id_producto: balata.idUuid,
    numero_parte: 'GP-1593',
    especificaciones_tecnicas: { pines: 4 },
  })
  // Two people change different things of the sheet that both saw.
  await guardar(balata, { numero_parte: 'GP-1594' }, vista)
  // `vista` still says GP-1593, but only the price differs from it, so the other person's GP-1594
  // must survive.
  await guardar(balata, { precio_taller: 90 }, vista)
  const otro = new IndiceRefacciones()
  await otro.cargar()
  expect(otro.fichaDe(balata)).toMatchObject({
    numero_parte: 'GP-1594',
    precio_taller: 90,
    tipo_garantia: 'normal',
  })
  // Codes are compared compacted, so 'gp 1594' finds GP-1594, and the replaced number no longer
  // finds the product.
  expect(otro.conCodigo('gp 1594')).toEqual([balata.idUuid])
  expect(otro.conCodigo('GP1593')).toEqual([])
})

it('brings back a code that was deleted', async () => {
  const indice = new IndiceRefacciones()
  const datos = { idProducto: nuevoUuid(), tipo: 'oem', marcaReferencia: 'NISSAN', codigo: 'D1060-1HA0A' }
  // The id is derived from the code, so adding it again meets the row that was deleted.
  const codigo = { idUuid: idDeEquivalente(datos), ...datos }
  await indice.equivalentes.guardar(codigo)
  await indice.equivalentes.borrar([codigo])
  expect(indice.conCodigo('D10601HA0A')).toEqual([])
  await indice.equivalentes.guardar({ ...codigo, marcaReferencia: 'RENAULT' })
  expect(indice.equivalentesDe({ idUuid: datos.idProducto })).toMatchObject([{ marcaReferencia: 'RENAULT' }])
  // Lays the sent rows over each other, later ones winning. The null must be sent expressly, or
  // the earlier deletion would remain in the merged result.
  const enNube = Object.assign({}, ...(await subidas()).map(({ campos }) => campos))
  expect(enNube).toMatchObject({ borrado_en: null, marca_referencia: 'RENAULT' })
})

it('shows a link on both products, each under its own heading', async () => {
  const lista = new ListaRelaciones()
  const [camara, cable] = [nuevoUuid(), nuevoUuid()]
  const ida = { idProducto: cable, idGrupo: 'cables', idGrupoInverso: 'camaras' }
  const vuelta = { idProducto: camara, idGrupo: 'camaras', idGrupoInverso: 'cables' }
  // Seen from either product the link gives the same row, so it is stored once and each side reads
  // its own heading.
  expect(lista.fila(camara, ida)).toEqual(lista.fila(cable, vuelta))
  await lista.guardar(lista.fila(camara, ida))
  expect([lista.relacionesDe(camara), lista.relacionesDe(cable)]).toEqual([[ida], [vuelta]])
})

it('drops resolved lost sales for new ones, and none that is still missing', async () => {
  const lista = obtenerVentasPerdidas()
  await lista.carga
  const vieja = (estado: 'perdida' | 'perdida_resuelta', anio: number) =>
    lista.nuevo({ consulta: String(anio), estado, fecha: new Date(anio, 0) })
  // 3 + 497 makes 500 rows, so the next one has to push one out.
  await lista.guardarVarios([
    vieja('perdida', 2001),
    vieja('perdida_resuelta', 2003),
    vieja('perdida_resuelta', 2002),
    ...Array.from({ length: 497 }, (_, i) => vieja('perdida', 2010 + (i % 9))),
  ])
  await lista.anotar({ consulta: 'Marcha de Tsuru' })
  const consultas = lista.todos.map(({ consulta }) => consulta)
  // 2002 goes as the oldest resolved sale. 2001 is older still but unresolved, so it stays, and
  // the count remains 500.
  expect([consultas.length, consultas.includes('2001'), consultas.includes('2002')]).toEqual([
    500,
    true,
    false,
  ])
  expect(consultas).toContain('2003')
})
