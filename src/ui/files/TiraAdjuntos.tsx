import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { urlAdjunto } from '#data/cloud/urls'
import type { AdjuntoComun } from '#data/media/AdjuntoComun'
import { type Adjunto, type Adjuntos, esImagen } from '#data/media/Adjuntos'
import { archivosNegocio } from '#data/media/archivosNegocio'
import { marca } from '#nav/keyboard/marcas'
import { plataforma } from '#platform/Plataforma'
import type { ArchivoElegido } from '#platform/Sistema'
import { avisarHecho, avisoError, mostrarAviso } from '../dialogs/avisos'
import { confirmar, ejecutarConProgreso, elegirOpcion, ingresarTexto } from '../dialogs/dialogos'
import { intentar } from '../dialogs/intentar'
import { anotarImagen } from '../images/evidencias'
import { Imagen } from '../images/Imagen'
import { seLeeImagen } from '../images/seLeeImagen'
import { abrirVisorImagen } from '../images/visores'
import { conDedo } from '../pantalla'
import { porTema } from '../porTema'
import { Icono } from '../text/Icono'
import { enRenglones } from '../text/recorte'
import { abrirDeNube, traerDeNube } from './abrirDeNube'
import { abrirPapel } from './abrirPapel'
import { comentarFotos, dibujarEncima } from './comentarFotos'
import { fallaDeArchivo } from './fallaDeArchivo'
import { identificarArchivos } from './identificarArchivos'
import { prepararFoto } from './prepararFoto'

/**
 * Offered by the picker next to images when adding. A replacement takes images alone, so this list
 * has no part in it.
 */
const PAPELES = ['.pdf', '.xml', '.doc', '.docx', '.xls', '.xlsx', '.csv', '.txt']

interface PropsTira {
  de: Adjuntos
  /** False: they are only looked at. */
  puedeEditar?: boolean
}

/**
 * Each `li` is positioned and the button is not, so the button's `::after` stretches over the
 * whole `li`, caption included. Giving the button a position of its own would shrink that area
 * back to the square.
 */
const Marco = styled('ul')(
  porTema(({ palette }) => ({
    display: 'flex',
    gap: 8,
    margin: 0,
    padding: '2px 2px 6px',
    listStyle: 'none',
    overflowX: 'auto',
    '& > li': { position: 'relative', flexShrink: 0, width: 96 },
    // What is written under a photo belongs to it: a tap there opens it, too.
    '& button::after': { content: '""', position: 'absolute', inset: 0 },
    '& button': {
      display: 'grid',
      placeContent: 'center',
      justifyItems: 'center',
      gap: 4,
      width: 96,
      height: 96,
      padding: 0,
      overflow: 'hidden',
      border: `1px solid ${palette.marca.contorno}`,
      borderRadius: 12,
      backgroundColor: palette.marca.campo,
      color: palette.text.secondary,
      fontSize: 13,
      '&:focus-visible': { outline: `2px solid ${palette.marca.acento}`, outlineOffset: 1 },
    },
    '& .agregar': { borderStyle: 'dashed', borderColor: palette.marca.contornoCampo },
    '& .foto': { width: 96, height: 96 },
    '& .pie': {
      marginTop: 2,
      fontSize: 13,
      color: palette.text.secondary,
      ...enRenglones(2),
    },
  })),
)

/**
 * Also serves as a mark: `seQuita` writes "esta foto" when the name equals it. Spelled out anew in
 * one of the two places, the question could come to quote "Foto" as if it were a caption.
 */
const SIN_NOMBRE = 'Foto'

/** What a camera calls its files says nothing to anybody. */
const nombreDe = (adjunto: Adjunto) => adjunto.leyenda || (esImagen(adjunto) ? SIN_NOMBRE : adjunto.nombre)

type Origen = 'camara' | 'archivo'

/** Where there is a camera at hand, the user says whether it is taken with that. */
const elegirOrigen = async (titulo: string, yaGuardado: string): Promise<Origen | undefined> =>
  conDedo()
    ? elegirOpcion<Origen>(titulo, [
        { valor: 'camara', etiqueta: 'Tomar foto', icono: 'photo_camera' },
        { valor: 'archivo', etiqueta: yaGuardado, icono: 'photo_library' },
      ])
    : 'archivo'

/**
 * Asks for the source first and gives an empty list when that is dismissed, so the loop in
 * `agregar` has nothing to do. The camera is asked for images only; from files, several may come
 * at once, papers among them.
 */
async function elegir(): Promise<ArchivoElegido[]> {
  const { sistema } = plataforma()
  const origen = await elegirOrigen('Agregar', 'Galería o archivo')
  if (!origen) return []
  return origen === 'camara'
    ? sistema.elegirArchivos({ tipos: ['image/*'], camara: true })
    : sistema.elegirArchivos({ tipos: ['image/*', ...PAPELES], varios: true })
}

/** To stand in the place of one. */
async function elegirOtraFoto(): Promise<ArchivoElegido | undefined> {
  const origen = await elegirOrigen('Reemplazar foto', 'Galería')
  if (!origen) return undefined
  // An empty selection leaves `otra` undefined, which the next steps pass on as undefined.
  const [otra] = await plataforma().sistema.elegirArchivos({
    tipos: ['image/*'],
    camara: origen === 'camara',
  })
  // Prepared before it is checked, so that the bytes tested are the very ones that would be
  // stored.
  const foto = otra && (await prepararFoto(otra))
  // The one that it would replace can be seen.
  if (!foto || (await seLeeImagen(foto.bytes))) return foto
  // Ends like a dismissed dialog, with undefined: callers need one check for both, and the message
  // has been given already.
  void avisoError('No se pudo leer la imagen: se queda la foto que estaba. Elige otra.')
  return undefined
}

/**
 * `imagen` is the token in the cloud and may be empty; `papel` is the file name of a document and
 * empty for a photo. No token and "a.pdf" says to open it on the other device, no token and no
 * paper says that the photo is still to come, and a token opens the file, as a picture only where
 * `papel` is empty.
 */
async function abrirDeOtro({ imagen: token, leyenda, papel }: AdjuntoComun) {
  if (!token && papel)
    // It may stay there for good: not every cloud takes more than pictures.
    mostrarAviso('Documento en otro equipo', 'Ábrelo en el equipo que lo guardó: la nube aún no lo tiene.')
  else if (!token)
    mostrarAviso('Foto por subir', 'El equipo que la guardó aún no la sube. Aparecerá aquí sola.')
  else if (!(await abrirDeNube({ token, nombre: papel || leyenda || 'Foto', esImagen: !papel })))
    void avisoError('No se pudo abrir este archivo.')
}

/**
 * For "Golpe" and a `donde` of "la hoja del día" it asks: ¿Quitar "Golpe" de la hoja del día?
 * Without `donde` the question ends after the name.
 */
const seQuita = ({ donde }: Adjuntos, nombre: string, esFoto: boolean) =>
  confirmar(
    esFoto ? 'Eliminar foto' : 'Eliminar',
    `¿Quitar ${nombre === SIN_NOMBRE ? 'esta foto' : `"${nombre}"`}${donde ? ` de ${donde}` : ''}?`,
    { confirmar: 'Eliminar', destructiva: true },
  )

interface PropsPieza {
  /**
   * What a screen reader says for the tile, whatever is written under it.
   */
  nombre: string
  /** Under it, in place of its name. */
  pie?: string
  /** What kind of paper it is, where they are told apart. */
  clase?: string
  /** Where its picture is; empty for what has none. */
  foto: string
  /**
   * Drawn only while `foto` is empty; a picture that fails to load gets a broken image instead.
   */
  icono: string
  alPresionar: () => unknown
}

/**
 * The default for `pie` applies to undefined, not to an empty text. That is why `sinDecir` returns
 * undefined when it has nothing to say: the name then stands under the tile.
 */
const Pieza = ({ nombre, pie = nombre, clase, foto, icono, alPresionar }: PropsPieza) => (
  <li>
    <button
      {...marca('tarjeta', nombre)}
      type="button"
      aria-label={nombre}
      onClick={() => void intentar(alPresionar)}
    >
      {foto ? (
        <span className="foto">
          <Imagen
            referencia={foto}
            etiqueta="TiraAdjuntos"
            sustituto={<Icono nombre="broken_image_outlined" tamano={32} />}
          />
        </span>
      ) : (
        <Icono nombre={icono} tamano={34} />
      )}
    </button>
    <span className="pie">{pie}</span>
    {clase && <span className="pie">{clase}</span>}
  </li>
)

/**
 * Expects at least one: `every` is true of an empty list and would announce a photo. One photo and
 * one PDF together read "Se agregaron 2 archivos".
 */
function textoAgregados(nuevos: readonly Adjunto[]): string {
  const sonFotos = nuevos.every(esImagen)
  if (nuevos.length > 1) return `Se agregaron ${nuevos.length} ${sonFotos ? 'fotos' : 'archivos'}`
  return sonFotos ? 'Foto agregada' : 'Archivo agregado'
}

/**
 * Goes in a fixed order: choose, prepare and check each file, ask for names where there are
 * `clases`, save, ask for observations where there is an `ejemplo`, and announce last.
 */
async function agregar(de: Adjuntos) {
  const { clases } = de
  const listos: (ArchivoElegido & { leyenda?: string; clase?: string })[] = []
  for (const archivo of await elegir()) {
    const listo = await prepararFoto(archivo)
    // Judged by its original name but with the prepared bytes, since those are what gets stored. A
    // refused file brings its notice and is left out; the others go on.
    const falla = fallaDeArchivo({ nombre: archivo.nombre, bytes: listo.bytes })
    if (falla) mostrarAviso(...falla)
    else listos.push(listo)
  }
  // Without `clases` the files pass as they are, with empty caption and kind. If the naming is
  // dismissed the result is undefined, and none of them is saved.
  const identificados = clases && listos.length ? await identificarArchivos(listos, clases) : listos
  const nuevos: Adjunto[] = []
  // Caption and kind are split off here, so `archivo` holds just what belongs to the file. Saving
  // one after another keeps the order in which they were chosen.
  for (const { leyenda = '', clase = '', ...archivo } of identificados ?? [])
    nuevos.push(await ejecutarConProgreso('Guardando…', () => de.agregar(archivo, leyenda, clase)))
  // By now the photos are stored: leaving the questions unanswered costs an observation, not a
  // photo.
  if (de.ejemplo) await comentarFotos(de, nuevos)
  if (nuevos.length) avisarHecho(textoAgregados(nuevos))
}

/**
 * The viewer for images gets the path and no bytes; any other paper has to be read here first, and
 * may be gone although its record is still there.
 */
async function abrir(adjunto: Adjunto) {
  if (esImagen(adjunto))
    return abrirVisorImagen({ url: adjunto.ruta, nombre: adjunto.nombre, leyenda: adjunto.leyenda })
  const bytes = await archivosNegocio().leer(adjunto.ruta)
  if (!bytes) return avisoError('Este archivo ya no está en el equipo.')
  await abrirPapel({ nombre: adjunto.nombre, tipo: adjunto.tipo, bytes })
}

/**
 * Gives the new caption and kind, or undefined when dismissed. With `clases` it goes through the
 * same dialog as new files, as a list of one.
 */
async function describir(
  { clases, ejemplo }: Adjuntos,
  uno: Pick<Adjunto, 'leyenda' | 'clase'> & { nombre?: string },
) {
  // `uno` is spread last, so a file name of its own wins; the caption or "Foto" fills in for an
  // item that has none.
  if (clases) return (await identificarArchivos([{ nombre: uno.leyenda || 'Foto', ...uno }], clases))?.[0]
  const leyenda = await ingresarTexto({ titulo: 'Observación', pista: ejemplo, inicial: uno.leyenda })
  // Compared with undefined because an empty text is an answer, too: it clears the observation.
  return leyenda === undefined ? undefined : { leyenda, clase: uno.clase }
}

/** Whoever takes it anew wonders whether he has to describe it anew. */
const avisarReemplazo = ({ clases }: Adjuntos, leyenda: string) =>
  avisarHecho(
    leyenda
      ? `Foto reemplazada (se conservó la ${clases ? 'descripción' : 'observación'})`
      : 'Foto reemplazada',
  )

const avisarDescrito = ({ clases }: Adjuntos) =>
  avisarHecho(clases ? 'Descripción guardada' : 'Observación guardada')

const avisarQuitado = (esFoto: boolean) => avisarHecho(esFoto ? 'Foto eliminada' : 'Archivo eliminado')

/** What can be done with one of this device. */
const accionesDe = (de: Adjuntos) => ({
  ver: abrir,
  anotar: (adjunto: Adjunto) => dibujarEncima(de, adjunto),
  repetir: async (adjunto: Adjunto) => {
    const otra = await elegirOtraFoto()
    if (!otra) return
    // Only the bytes change hands. The record stays the same one, which is why the message can say
    // that its caption was kept.
    await de.reemplazar(adjunto, otra.bytes)
    avisarReemplazo(de, adjunto.leyenda)
  },
  describir: async (adjunto: Adjunto) => {
    const descrito = await describir(de, adjunto)
    // Even an emptied caption comes as an object, so this stops on a dismissed dialog alone.
    if (!descrito) return
    await de.describir(adjunto, descrito.leyenda, descrito.clase)
    avisarDescrito(de)
  },
  quitar: async (adjunto: Adjunto) => {
    // Name and kind are taken from the record before it is removed, and nothing is removed without
    // a yes.
    if (!(await seQuita(de, nombreDe(adjunto), esImagen(adjunto)))) return
    await de.quitar(adjunto)
    avisarQuitado(esImagen(adjunto))
  },
})

/** What can be done with one; only a photo can be drawn on, as `dibujar` says. */
const elegirAccion = (nombre: string, { clases }: Adjuntos, dibujar: string | false) =>
  elegirOpcion<keyof ReturnType<typeof accionesDe>>(nombre, [
    { valor: 'ver', etiqueta: 'Ver', icono: 'visibility' },
    ...(dibujar
      ? ([
          { valor: 'anotar', etiqueta: dibujar, icono: 'draw' },
          { valor: 'repetir', etiqueta: 'Retomar o reemplazar', icono: 'photo_camera' },
        ] as const)
      : []),
    { valor: 'describir', etiqueta: clases ? 'Descripción' : 'Observación', icono: 'notes' },
    { valor: 'quitar', etiqueta: 'Eliminar', icono: 'delete_outline', destructiva: true },
  ])

async function tocar(de: Adjuntos, adjunto: Adjunto, puedeEditar: boolean) {
  if (!puedeEditar) return abrir(adjunto)
  // The values offered by the menu are the keys of `accionesDe`, so the choice can be looked up
  // directly. A new entry needs its action there, and its own branch in `tocarDeOtro`.
  const accion = await elegirAccion(nombreDe(adjunto), de, esImagen(adjunto) && 'Anotar')
  if (accion) await accionesDe(de)[accion](adjunto)
}

/** One that another device has told of. */
async function tocarDeOtro(de: Adjuntos, comun: AdjuntoComun, puedeEditar: boolean) {
  const nombre = comun.leyenda || comun.papel || SIN_NOMBRE
  // A document that has reached the cloud has both a token and a `papel`: having a token is not
  // enough to be a photo.
  const esFoto = Boolean(comun.imagen) && !comun.papel
  const accion = puedeEditar ? await elegirAccion(nombre, de, esFoto && 'Anotar en una copia') : 'ver'
  if (accion === 'ver') await abrirDeOtro(comun)
  if (accion === 'anotar') {
    // There is a token for certain: this action is offered only where `esFoto` holds, which
    // requires one.
    const bytes = await traerDeNube(comun.imagen)
    if (!bytes) return avisoError('No se pudo descargar la foto')
    // Undefined or zero bytes both mean that there is no drawing to keep.
    const anotada = await anotarImagen(bytes)
    // The device that took it may be far away: what it shows stays as it was.
    if (!anotada?.length) return
    await de.agregar({ nombre: 'foto.jpg', tipo: 'image/jpeg', bytes: anotada }, comun.leyenda, comun.clase)
    avisarHecho('Anotación guardada')
  }
  if (accion === 'repetir') {
    const otra = await elegirOtraFoto()
    if (!otra) return
    // The new photo is stored before the other one is taken off: should the first step fail, the
    // old photo is still there.
    await de.agregar(otra, comun.leyenda, comun.clase)
    await de.quitarDeOtro(comun)
    avisarReemplazo(de, comun.leyenda)
  }
  if (accion === 'describir') {
    const descrita = await describir(de, comun)
    if (!descrita) return
    await de.describirDeOtro(comun, descrita.leyenda, descrita.clase)
    avisarDescrito(de)
  }
  // Tests `papel` and not `esFoto`: a photo that is still to be uploaded has no token, yet it is
  // to be called a photo in question and notice.
  if (accion === 'quitar' && (await seQuita(de, nombre, !comun.papel))) {
    await de.quitarDeOtro(comun)
    avisarQuitado(!comun.papel)
  }
}

/** Photos and papers of a record, in a row: tap one to see it and what can be done with it. */
export const TiraAdjuntos = observer(({ de, puedeEditar = true }: PropsTira) => {
  // With `clases`, a tile gets a second line for its kind; an item whose kind isn't among them
  // gets none. `ejemplo` decides whether photos without a caption are marked as such.
  const { clases, ejemplo } = de
  /** Whoever looks them through sees which of them still say nothing. */
  const sinDecir = (leyenda: string, esFoto: boolean) =>
    ejemplo && esFoto && !leyenda ? 'Sin observación' : undefined
  return (
    <Marco aria-label="Fotos y archivos">
      {de.todos.map(adjunto => (
        <Pieza
          key={adjunto.idUuid}
          nombre={nombreDe(adjunto)}
          pie={sinDecir(adjunto.leyenda, esImagen(adjunto))}
          clase={clases?.[adjunto.clase]}
          foto={esImagen(adjunto) ? adjunto.ruta : ''}
          icono="description_outlined"
          alPresionar={() => tocar(de, adjunto, puedeEditar)}
        />
      ))}
      {de.deOtros.map(ajeno => (
        <Pieza
          key={ajeno.idUuid}
          nombre={ajeno.leyenda || ajeno.papel || (ajeno.imagen ? 'Foto' : 'Foto por subir')}
          pie={sinDecir(ajeno.leyenda, Boolean(ajeno.imagen) && !ajeno.papel)}
          clase={clases?.[ajeno.clase]}
          foto={ajeno.imagen && !ajeno.papel ? urlAdjunto(ajeno.imagen) : ''}
          icono={ajeno.papel ? 'description_outlined' : 'photo_outlined'}
          alPresionar={() => tocarDeOtro(de, ajeno, puedeEditar)}
        />
      ))}
      {puedeEditar && (
        <li>
          <button
            {...marca('boton', 'Agregar foto o archivo', 'add_a_photo')}
            type="button"
            className="agregar"
            onClick={() => void intentar(agregar, de)}
          >
            <Icono nombre="add_a_photo" tamano={26} />
            Agregar
          </button>
        </li>
      )}
      {!puedeEditar && !de.todos.length && !de.deOtros.length && (
        <li style={{ width: 'auto' }}>Sin fotos ni archivos</li>
      )}
    </Marco>
  )
})
