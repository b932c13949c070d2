// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeAll, expect, it, vi } from 'vitest'
import { Adjuntos } from '#data/media/Adjuntos'
import { archivosNegocio } from '#data/media/archivosNegocio'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { navegador } from '#nav/routes/navegador'
import { plataforma } from '#platform/Plataforma'
import { registrar } from '#registry'
import { avisos } from '../dialogs/avisos'
import { Emergentes } from '../dialogs/Emergentes'
import { RaizInterfaz } from '../RaizInterfaz'
import { precargarVistas } from '../vistaPerezosa'
import { dibujarEncima } from './comentarFotos'
import { TiraAdjuntos } from './TiraAdjuntos'

beforeAll(precargarVistas)
// The stack of the navigator outlives a rendered tree, so unmounting alone would leave dialogs of
// one test open for the next. A copy is passed, so that taking entries off can't disturb the list
// being walked.
afterEach(() => {
  cleanup()
  navegador.retirar([...navegador.pila])
})

// Follows "Retomar o reemplazar" up to the check that comes before `reemplazar`: a picture that
// can't be read must end there.
it('keeps the photo that can be seen where the one to take its place can’t be', async () => {
  await abrirBaseDePrueba()
  const de = new Adjuntos({ de: 'crm_servicio', id: 'b' })
  const antes = await de.agregar({ nombre: 'a.jpg', tipo: 'image/jpeg', bytes: Uint8Array.of(1) }, 'Rack')
  // Makes every attempt to decode a picture fail, as in a browser that doesn't know HEIC.
  vi.stubGlobal('createImageBitmap', () => Promise.reject(new Error('HEIC')))
  // No step picks between camera and gallery: `conDedo()` has to be false here, so that
  // `elegirOrigen` answers "archivo" without asking.
  vi.spyOn(plataforma().sistema, 'elegirArchivos').mockResolvedValue([
    { nombre: 'IMG.heic', tipo: 'image/heic', bytes: Uint8Array.of(2) },
  ])
  render(
    <>
      <TiraAdjuntos de={de} />
      <Emergentes />
    </>,
    { wrapper: RaizInterfaz },
  )
  fireEvent.click(screen.getByRole('button', { name: 'Rack' }))
  fireEvent.click(await screen.findByText('Retomar o reemplazar'))
  expect(await screen.findByText(/No se pudo leer la imagen/)).toBeTruthy()
  // Looked at only once the message is on the screen, when the flow has already decided against
  // the new picture.
  expect(de.todos).toEqual([antes])
  // The stub is global and would otherwise fail pictures in the tests below.
  vi.unstubAllGlobals()
})

it('says so where a photo that somebody wants to draw on is gone', async () => {
  await abrirBaseDePrueba()
  const de = new Adjuntos({ de: 'crm_servicio', id: 'c' })
  const foto = await de.agregar({ nombre: 'a.jpg', tipo: 'image/jpeg', bytes: Uint8Array.of(1) }, 'Rack')
  // Takes the stored file away while `foto`, the record that points to it, is still in hand.
  await archivosNegocio().borrar(foto.ruta)
  render(<Emergentes />, { wrapper: RaizInterfaz })
  // Not awaited: what counts is the notice that it puts on the screen.
  void dibujarEncima(de, foto)
  expect(await screen.findByText('Este archivo ya no está en el equipo.')).toBeTruthy()
})

// `ejemplo` is what makes `agregar` ask for an observation, and it asks after saving.
it('keeps a photo at once, and asks what it shows where that matters', async () => {
  await abrirBaseDePrueba()
  vi.spyOn(plataforma().sistema, 'elegirArchivos').mockResolvedValue([
    { nombre: 'IMG.jpg', tipo: 'image/jpeg', bytes: Uint8Array.of(1) },
  ])
  const de = new Adjuntos({ de: 'flota_hoja', id: 'a', ejemplo: 'Ej. Golpe en defensa' })
  render(
    <>
      <TiraAdjuntos de={de} />
      <Emergentes />
    </>,
    { wrapper: RaizInterfaz },
  )
  fireEvent.click(screen.getByText('Agregar'))
  const observacion = await screen.findByLabelText('Observación (opcional)')
  // The field is open and unanswered, yet the photo is stored, with an empty caption. Saving after
  // the question would fail here.
  expect(de.todos).toMatchObject([{ leyenda: '' }])
  // This text needs all three: an `ejemplo`, a photo and no caption.
  expect(document.querySelector('li > .pie')?.textContent).toBe('Sin observación')
  fireEvent.change(observacion, { target: { value: 'Golpe en la puerta' } })
  fireEvent.keyDown(observacion, { key: 'F2' })
  await waitFor(() => expect(de.todos).toMatchObject([{ leyenda: 'Golpe en la puerta' }]))
})

it('promises nobody that a paper comes which lies on another device, and may stay there', async () => {
  await abrirBaseDePrueba()
  // An empty `imagen` means that the cloud has nothing yet, and `papel` makes it a document: the
  // first branch of `abrirDeOtro`.
  const factura = { idUuid: 'f', registro: 'd', leyenda: 'Factura', imagen: '', papel: 'a.pdf', clase: '' }
  // Stands in with the one method that is called here; the cast spares the rest of the type.
  const comunes = () => ({ por: () => [factura] }) as never
  const de = new Adjuntos({ de: 'flota_servicio', id: 'd', comunes })
  await de.cargar()
  render(
    <>
      <TiraAdjuntos de={de} puedeEditar={false} />
      <Emergentes />
    </>,
    { wrapper: RaizInterfaz },
  )
  // With `puedeEditar` false a tap opens the item at once, with no menu in between.
  fireEvent.click(screen.getByRole('button', { name: 'Factura' }))
  expect(await screen.findByText(/Ábrelo en el equipo que lo guardó/)).toBeTruthy()
  // Meaningful only after the wait above: before it, neither text would be there.
  expect(screen.queryByText(/Aparecerá aquí sola/)).toBeNull()
})

// Without a caption the tile is called "Foto", which the question turns into "esta foto"; a real
// caption is quoted.
it.each([
  ['', '¿Quitar esta foto de la hoja del día?'],
  ['Golpe', '¿Quitar "Golpe" de la hoja del día?'],
])('asks before a photo called "%s" is taken off, and from what', async (leyenda, pregunta) => {
  await abrirBaseDePrueba()
  // The caption is part of the id, so the two cases work on different records.
  const de = new Adjuntos({ de: 'flota_hoja', id: `q${leyenda}`, donde: 'la hoja del día' })
  await de.agregar({ nombre: 'a.jpg', tipo: 'image/jpeg', bytes: Uint8Array.of(1) }, leyenda)
  render(
    <>
      <TiraAdjuntos de={de} />
      <Emergentes />
    </>,
    { wrapper: RaizInterfaz },
  )
  fireEvent.click(screen.getByRole('button', { name: leyenda || 'Foto' }))
  fireEvent.click(await screen.findByText('Eliminar'))
  expect(await screen.findByText(pregunta)).toBeTruthy()
  // Choosing from the menu must not remove anything yet; the button pressed next is the one of the
  // question.
  expect(de.todos).toHaveLength(1)
  fireEvent.click(screen.getByRole('button', { name: 'Eliminar' }))
  await waitFor(() => expect(de.todos).toEqual([]))
})

it('lets whoever is to name a paper look at it first, and says that it was added', async () => {
  await abrirBaseDePrueba()
  const vistos: string[] = []
  // Takes the place of the PDF viewer that `abrirPapel` looks up, and notes the name it was given.
  registrar('VisorPdf', async (_, nombre) => void vistos.push(nombre))
  vi.spyOn(plataforma().sistema, 'elegirArchivos').mockResolvedValue([
    { nombre: 'scan_0012.pdf', tipo: 'application/pdf', bytes: Uint8Array.of(1) },
  ])
  // `clases` makes `agregar` ask before saving, the other way round from `ejemplo`. The test picks
  // no kind and still expects the only one there is.
  const de = new Adjuntos({ de: 'flota_servicio', id: 'v', clases: { NOTA: 'Nota de servicio' } })
  render(
    <>
      <TiraAdjuntos de={de} />
      <Emergentes />
    </>,
    { wrapper: RaizInterfaz },
  )
  fireEvent.click(screen.getByText('Agregar'))
  fireEvent.click(await screen.findByRole('button', { name: 'Ver PDF' }))
  await waitFor(() => expect(vistos).toEqual(['scan_0012.pdf']))
  const descripcion = screen.getByLabelText(/Descripción/)
  fireEvent.change(descripcion, { target: { value: 'Nota del taller' } })
  fireEvent.keyDown(descripcion, { key: 'F2' })
  await waitFor(() => expect(avisos.banner?.mensaje).toBe('Archivo agregado'))
  expect(de.todos).toMatchObject([{ leyenda: 'Nota del taller', clase: 'NOTA' }])
})
