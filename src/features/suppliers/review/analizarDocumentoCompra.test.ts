/*
 * Checks how photos are read through the cloud, with `post` and `get` of `ClienteApi` replaced by
 * spies. `post` starts the job and `get` gives the prepared answers one by one, without a wait
 * between the questions.
 */
import { expect, test, vi } from 'vitest'
import { ClienteApi, CuerpoFormulario } from '#data/cloud/ClienteApi'
import { analizarDocumentoCompra } from './analizarDocumentoCompra'

const foto = { nombre: 'ticket.jpg', tipo: 'image/jpeg', bytes: Uint8Array.of(255, 0) }

/** The cloud, answering to each question about the job what comes next. */
function nube(...respuestas: object[]) {
  // The slash in the job's id is on purpose: the paths expected below hold `j%2F1`, which shows
  // that the id is encoded.
  const post = vi.spyOn(ClienteApi.prototype, 'post').mockResolvedValue({ idTrabajo: 'j/1' })
  const get = vi.spyOn(ClienteApi.prototype, 'get')
  for (const respuesta of respuestas) get.mockResolvedValueOnce(respuesta)
  // The spy sits on the prototype and is not restored between tests, so earlier calls are cleared
  // to make `calls[0]` belong to this one.
  post.mockClear()
  return { post, get }
}
const analizar = (cancelado = () => false, alProgreso = (_: string) => {}, archivos = [foto]) =>
  analizarDocumentoCompra(archivos, { alProgreso, cancelado, espera: 0 })

test('a photo is read by the cloud, which tells how far it is', async () => {
  const { post, get } = nube(
    { estado: 'procesando', mensajeEstado: 'Leyendo página 1' },
    { estado: 'listo', motor: 'IA', documento: { folio: '7' }, lineas: [{ descripcion: 'ARROZ' }] },
  )
  const dicho: string[] = []
  expect(await analizar(undefined, mensaje => dicho.push(mensaje))).toMatchObject({
    nombreMotor: 'IA',
    folio: '7',
    lineas: [{ descripcion: 'ARROZ', cantidad: 1 }],
  })
  // "En cola" is in neither answer, so it is told before the cloud reports anything.
  expect(dicho).toEqual(['En cola', 'Leyendo página 1'])
  expect(post.mock.calls).toEqual([
    [
      '/v1/precarga-compra/analizar-async',
      new CuerpoFormulario([
        { nombre: 'archivos', valor: foto.bytes, archivo: 'ticket.jpg', contentType: 'image/jpeg' },
      ]),
    ],
  ])
  expect(get).toHaveBeenLastCalledWith('/v1/precarga-compra/trabajo/j%2F1')
})

test('who cancels stops the cloud too, and what it cannot read it says in its words', async () => {
  const { post } = nube({ estado: 'error', errorMsg: 'La foto está borrosa' })
  await expect(analizar()).rejects.toThrow('La foto está borrosa')
  // Cancelling gives undefined and doesn't throw, unlike the failed job above.
  expect(await analizar(() => true)).toBeUndefined()
  expect(post).toHaveBeenLastCalledWith('/v1/precarga-compra/trabajo/j%2F1/cancelar')
})

test('six pages go at most, each with a name, and with its kind where that is one', async () => {
  const { post } = nube({ estado: 'cancelado' })
  // Seven pages, of which the last is dropped. The first kind is trimmed and put in lower case;
  // "pdf" and the empty ones are no kind and are left out. The blank name becomes "documento".
  const paginas = [' IMAGE/PNG ', 'pdf', '', '', '', '', ''].map(tipo => ({ ...foto, nombre: ' ', tipo }))
  await analizar(undefined, undefined, paginas)
  const { campos } = post.mock.calls[0]![1] as CuerpoFormulario
  expect(campos.map(({ archivo, contentType }) => [archivo, contentType])).toEqual([
    ['documento', 'image/png'],
    ...Array(5).fill(['documento', undefined]),
  ])
})
