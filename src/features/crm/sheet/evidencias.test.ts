/*
 * Checks how photos and signatures of a sheet behave when several devices work on it. Each test
 * opens a fresh till with abrirCaja; calling compartirEvidencias stands for a round of sharing,
 * and records written directly to the lists play the other device. The signature tests rely on
 * later ids sorting after earlier ones.
 */
import { expect, test, vi } from 'vitest'
import { idDePersona, obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { nuevoUuid } from '#data/database/ids'
import { archivosNegocio } from '#data/media/archivosNegocio'
import { abrirCaja } from '#features/pos/pruebas'
import { ErrorDisco } from '#platform/BaseSqlite'
import { buscar } from '#registry'
import { obtenerEvidencias } from '../ListaEvidencias'
import { type Hoja, obtenerListaHojas } from '../ListaHojas'
import { compartirEvidencias } from './compartirEvidencias'
import { firmaDe, firmaVigente, fotosDe, guardarFirma, nombresDeFirmas } from './evidenciasHoja'

const foto = { nombre: 'a.jpg', tipo: 'image/jpeg', bytes: new Uint8Array([1]) }

test('the others learn of a photo at once, and of no photo twice', async () => {
  await abrirCaja()
  const [hojas, evidencias] = [obtenerListaHojas(), obtenerEvidencias()]
  await Promise.all([hojas.carga, evidencias.carga])
  const { idUuid } = await hojas.guardar(hojas.nuevo({ titulo: 'Bomba' }))
  const fotos = fotosDe(idUuid)
  const adjunto = await fotos.agregar(foto, 'Antes')
  await compartirEvidencias()
  await fotos.describir(adjunto, 'Antes de limpiar')
  await compartirEvidencias()
  // Two rounds of sharing leave one record with the newer caption: the second updates the first
  // instead of adding to it. The image is empty because nothing was uploaded.
  expect(evidencias.todos).toMatchObject([{ registro: idUuid, leyenda: 'Antes de limpiar', imagen: '' }])
  // One's own shows by itself already.
  expect(fotos.deOtros).toEqual([])
  // A record with no attachment behind it on this device, as it would arrive from a colleague.
  const ajena = await evidencias.guardar(evidencias.nuevo({ registro: idUuid, imagen: 'abc' }))
  expect(fotos.deOtros).toEqual([ajena])
})

test('a photo for which the disk has no room left takes none either', async () => {
  await abrirCaja()
  const fotos = fotosDe('h')
  await fotos.agregar(foto)
  const archivos = () => archivosNegocio().listar('media/adjuntos')
  // Just the saving of the record fails, not the writing of the file, so the test shows that a
  // file already written is removed again.
  const lleno = vi.spyOn(buscar('ListaAdjuntos'), 'guardar').mockRejectedValue(new ErrorDisco('Sin espacio'))
  await expect(fotos.agregar(foto)).rejects.toThrow('Sin espacio')
  await expect(fotos.reemplazar(fotos.todos[0]!, foto.bytes)).rejects.toThrow('Sin espacio')
  lleno.mockRestore()
  // One record and one file remain from the first photo: neither the failed addition nor the
  // failed replacement left anything behind.
  expect([fotos.todos.length, (await archivos()).length]).toEqual([1, 1])
})

test('whoever describes a photo last, on whatever device, names it for all', async () => {
  await abrirCaja()
  const [propias, comunes] = [fotosDe('h'), obtenerEvidencias()]
  const propia = await propias.agregar(foto, 'Antes')
  await compartirEvidencias()
  const textos = () => [propias.todos[0]!.leyenda, comunes.porUuid(propia.idUuid)!.leyenda]
  // Changes the caption through the shared record, the way another device would; the next round
  // has to carry it back to the local photo.
  await propias.describirDeOtro(comunes.porUuid(propia.idUuid)!, 'Tablero abierto')
  await compartirEvidencias()
  expect(textos()).toEqual(['Tablero abierto', 'Tablero abierto'])
  await propias.describir(propias.todos[0]!, 'Tablero')
  await compartirEvidencias()
  expect(textos()).toEqual(['Tablero', 'Tablero'])
})

test('where nobody typed a name, the customer and the colleague who got the work stand under the signatures', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const usuarios = obtenerListaUsuarios()
  await usuarios.anotar([
    { usuario: 'beto', nombre: 'Beto', activo: true },
    { usuario: 'eva', nombre: 'Eva', activo: true, dueno: true },
  ])
  const nombres = (usuario: string, escritos: Partial<Hoja> = {}) => {
    const persona = idDePersona({ usuario })
    const hoja = obtenerListaHojas().nuevo({ cliente: cliente('Ana').idUuid, persona, ...escritos })
    return Object.values(nombresDeFirmas(hoja))
  }
  // Beto's name stands under the technician's signature; Eva is the owner, so hers stays empty.
  // Typed names win over both, as the next check shows.
  expect([nombres('beto'), nombres('eva')]).toEqual([
    ['Ana', 'Beto'],
    ['Ana', ''],
  ])
  expect(nombres('beto', { cliente: '', firmaCliente: 'Luz', firmaTecnico: 'Leo' })).toEqual(['Luz', 'Leo'])
})

test('who signs again takes the first signature back', async () => {
  await abrirCaja()
  await guardarFirma('h', 'cliente', new Uint8Array([1]))
  await guardarFirma('h', 'cliente', new Uint8Array([2]))
  expect([firmaDe('h', 'cliente').todos.length, firmaDe('h', 'tecnico').todos.length]).toEqual([1, 0])
})

test('who signed last has signed, on whatever device; an earlier signature never comes back', async () => {
  await abrirCaja()
  const hojas = obtenerListaHojas()
  await hojas.carga
  const { idUuid } = await hojas.guardar(hojas.nuevo({ titulo: 'Bomba' }))
  await guardarFirma(idUuid, 'cliente', new Uint8Array([1]))
  const [suya] = firmaDe(idUuid, 'cliente').todos
  // Plays a finished upload: without a token, sharing would skip this signature.
  await buscar('ListaAdjuntos').guardar({ ...suya!, tokenNube: 'primera' }, suya)
  await compartirEvidencias()
  expect(hojas.porUuid(idUuid)!.imagenFirmaCliente).toBe('primera')
  expect(firmaVigente(idUuid, 'cliente')).toEqual({ aqui: true, deOtro: '' })
  // The phone of somebody else.
  const otra = { imagenFirmaCliente: 'segunda', ultimaFirmaCliente: nuevoUuid() }
  await hojas.anotar(hojas.porUuid(idUuid)!, otra)
  // The local signature is now the older one, so this round must not put 'primera' back over
  // 'segunda'.
  await compartirEvidencias()
  expect(hojas.porUuid(idUuid)).toMatchObject(otra)
  expect(firmaVigente(idUuid, 'cliente')).toEqual({ aqui: false, deOtro: 'segunda' })
  await guardarFirma(idUuid, 'cliente', new Uint8Array([2]))
  // The new local signature has a later id than the one in the sheet, so it counts at once, before
  // any sharing.
  expect(firmaVigente(idUuid, 'cliente').aqui).toBe(true)
})
