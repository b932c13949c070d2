import { styled } from '@mui/material/styles'
import Tab from '@mui/material/Tab'
import Tabs from '@mui/material/Tabs'
import Quill, { Delta, type Range } from 'quill'
import 'quill/dist/quill.core.css'
import { useEffect, useId, useLayoutEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { marca } from '#nav/keyboard/marcas'
import { mostrarAviso } from '../dialogs/avisos'
import { ingresarTexto } from '../dialogs/dialogos'
import { intentar } from '../dialogs/intentar'
import { BotonIcono } from '../fields/BotonIcono'
import { conDedo } from '../pantalla'
import { porTema } from '../porTema'
import { RADIO_CONTROL } from '../temas'
import { sobrePapel } from '../text/sobrePapel'
import { BarraFormato } from './BarraFormato'
import {
  DE_LETRA,
  DE_LINEA,
  type Documento,
  esImagenDelEquipo,
  imagenValida,
  largoDe,
  videoValido,
} from './Documento'
import { documentoAHtml } from './documentoAHtml'
import { elegirImagenDescripcion } from './elegirImagenDescripcion'
import { htmlADocumento } from './htmlADocumento'
import { ImagenEnTexto } from './ImagenEnTexto'
import { type GuardarImagen, incrustar, insertarArchivos, insertarImagen } from './insertarImagen'
import { sacarPegadas } from './sacarPegadas'
import { VideoEnlazado } from './VideoEnlazado'

interface PropsEditorHtml {
  /** It belongs to whoever shows it: another text than the last one told shows here, too. */
  valor: string | undefined
  /** The whole text after every change, as HTML. */
  alCambiar: (html: string) => void
  /** Without it a picture is part of the text. */
  guardarImagen?: GuardarImagen
  etiqueta: string
  pista?: string
  altura?: number
  autoFocus?: boolean
}

const Marco = styled('div')(
  porTema(({ palette }) => ({
    border: `1px solid ${palette.marca.contornoCampo}`,
    borderRadius: RADIO_CONTROL,
    overflow: 'hidden',
    backgroundColor: palette.marca.entrada,
    '&:focus-within': { borderColor: palette.marca.acento },
    '& .cabeza': {
      display: 'flex',
      flexWrap: 'wrap',
      alignItems: 'center',
      gap: 2,
      padding: '2px 6px',
      borderBottom: `1px solid ${palette.divider}`,
    },
    '& [role=tablist], & .MuiTabs-root, & [role=tab]': { minHeight: 36 },
    '& .MuiTabs-root': { borderBottom: `1px solid ${palette.divider}` },
    '& .ql-container': { font: 'inherit', height: 'var(--alto)' },
    '& .ql-editor': { padding: 12, fontSize: 14, lineHeight: 1.45, overflowY: 'auto' },
    '& .ql-editor:focus-visible': { outline: 'none' },
    '& .ql-editor.ql-blank::before': { color: palette.marca.etiquetaCampo, fontStyle: 'normal', left: 12 },
    '& .ql-editor a': { color: palette.primary.main },
    '& .ql-editor:has([style*="color:"])': sobrePapel({ palette }),
    '& .ql-editor blockquote': { margin: 0, paddingLeft: 12, borderLeft: `3px solid ${palette.divider}` },
    '& .ql-editor img': { maxWidth: '100%' },
    '& .ql-editor .ql-video': {
      display: 'inline-block',
      padding: '0 8px',
      borderRadius: 8,
      background: palette.divider,
    },
    '& textarea': {
      display: 'block',
      width: '100%',
      height: 'var(--alto)',
      padding: 12,
      border: 0,
      outline: 'none',
      resize: 'none',
      background: 'none',
      color: 'inherit',
      fontFamily: 'monospace',
      fontSize: 13,
    },
  })),
)

/** The formats that a description may have; nothing else gets in, by whatever way. */
const FORMATOS = [...DE_LETRA, ...DE_LINEA, 'image', 'video']
Quill.register({ 'formats/video': VideoEnlazado, 'formats/image': ImagenEnTexto } as never, true)

/** Pasted or dropped as files. */
const IMAGENES = ['png', 'jpeg', 'webp', 'gif', 'avif', 'bmp'].map(tipo => `image/${tipo}`)

/** A row of a pasted table is one line, and not as many as it has cells. */
const juntoALaOtra = (_: Node, celda: Delta) =>
  String(celda.ops.at(-1)?.insert).endsWith('\n') ? celda.slice(0, celda.length() - 1).insert(' ') : celda

/**
 * Word names its pictures by where they lie on its machine, which no page may read. One that only this device keeps belongs to the text
 * that it was copied from: here it is a new one.
 */
const soloLegibles = (nodo: Node, pegada: Delta) => {
  const imagen = nodo as HTMLImageElement
  const image = [imagen.dataset.ruta, imagen.getAttribute('src')].find(
    src => src && imagenValida(src) && !esImagenDelEquipo(src),
  )
  if (image) return new Delta().insert({ image }, pegada.ops[0]?.attributes)
  mostrarAviso('Imagen', 'Una imagen de ese texto no se pudo pegar. Cópiala sola y pégala aparte.')
  return new Delta()
}

type PropsQuill = Omit<PropsEditorHtml, 'altura'> & { valor: string }

/** The editor itself, made once; what its owner tells as another text later shows in it, too. */
function useQuill({ valor, alCambiar, guardarImagen, etiqueta, pista, autoFocus }: PropsQuill) {
  const lugar = useRef<HTMLDivElement>(null)
  const [quill, setQuill] = useState<Quill>()
  const [fuente, setFuente] = useState<string>()
  /** The text as it was told last. */
  const dicho = useRef(valor)
  const decir = (html: string) => {
    dicho.current = html
    alCambiar(html)
  }
  const avisos = useRef({ decir, guardarImagen })
  useLayoutEffect(() => {
    avisos.current = { decir, guardarImagen }
  })

  // biome-ignore lint/correctness/useExhaustiveDependencies: made once
  useEffect(() => {
    const marco = lugar.current!
    const nuevo = new Quill(marco.appendChild(document.createElement('div')), {
      formats: FORMATOS,
      placeholder: pista,
      modules: {
        toolbar: false,
        uploader: {
          mimetypes: IMAGENES,
          handler: (lugar: Range, archivos: readonly File[]) => {
            nuevo.setSelection(lugar)
            void intentar(insertarArchivos, nuevo, archivos, avisos.current.guardarImagen)
          },
        },
        clipboard: {
          matchers: [
            ['td, th', juntoALaOtra],
            ['img', soloLegibles],
          ],
        },
      },
    })
    mostrar(nuevo, valor)
    nuevo.root.setAttribute('aria-label', etiqueta)
    nuevo.root.setAttribute('role', 'textbox')
    nuevo.root.setAttribute('aria-multiline', 'true')
    for (const [nombre, valor] of Object.entries(marca('campoTexto', etiqueta)))
      nuevo.root.setAttribute(nombre, String(valor))
    // A picture alone comes as a file, whatever page some programs put around it.
    const pegarSola = (evento: ClipboardEvent) => {
      const { clipboardData: copiado } = evento
      if (!copiado?.files.length || copiado.getData('text/plain').trim()) return
      evento.preventDefault()
      nuevo.uploader.upload(nuevo.getSelection(true), copiado.files)
    }
    nuevo.root.addEventListener('paste', pegarSola, true)
    // A description of several lines: Tab leads on to the next field.
    delete nuevo.keyboard.bindings.Tab
    nuevo.on('text-change', () => {
      const { decir, guardarImagen } = avisos.current
      decir(htmlDe(nuevo))
      if (guardarImagen)
        void sacarPegadas(nuevo, guardarImagen).then(
          sacadas => sacadas && avisos.current.decir(htmlDe(nuevo)),
        )
    })
    if (autoFocus) nuevo.setSelection(nuevo.getLength())
    setQuill(nuevo)
    return () => marco.replaceChildren()
  }, [])

  useEffect(() => {
    if (!quill || valor === dicho.current) return
    dicho.current = valor
    mostrar(quill, valor)
    setFuente(antes => (antes === undefined ? undefined : valor))
  }, [quill, valor])
  return { lugar, quill, fuente, setFuente, decir }
}

type PropsInsertar = { quill: Quill } & Pick<PropsEditorHtml, 'guardarImagen'>

function BotonesImagen({ quill, guardarImagen }: PropsInsertar) {
  const elegirImagen = async (opciones?: { camara: boolean }) => {
    const bytes = await elegirImagenDescripcion(opciones)
    if (bytes) await insertarImagen(quill, bytes, guardarImagen)
  }
  const tomarFoto = () => elegirImagen({ camara: true })
  const insertarVideo = async () => {
    const url = await ingresarTexto({
      titulo: 'Video',
      pista: 'https://',
      tipo: 'web',
      validar: texto => (videoValido(texto) ? undefined : 'Pega la dirección del video, como https://…'),
    })
    incrustar(quill, 'video', videoValido(url))
  }
  return (
    <>
      <BotonIcono icono="image" etiqueta="Imagen" tamano={20} alPresionar={() => elegirImagen()} />
      {conDedo() && (
        <BotonIcono icono="photo_camera" etiqueta="Tomar foto" tamano={20} alPresionar={tomarFoto} />
      )}
      <BotonIcono icono="smart_display" etiqueta="Video" tamano={20} alPresionar={insertarVideo} />
    </>
  )
}

/** Takes in what was copied elsewhere. */
function BotonPegar({ quill, guardarImagen }: PropsInsertar) {
  const pegar = async () => {
    const documento = await leerPortapapeles(quill).catch(() => false as const)
    if (documento === false) return mostrarAviso('Pegar', comoPegar(), { segundos: 6 })
    if (!documento) return mostrarAviso('Pegar', 'No hay contenido con formato en el portapapeles.')
    if (documento instanceof Blob) return insertarArchivos(quill, [documento], guardarImagen)
    const { index, length } = quill.getSelection(true)
    const cambio = [
      ...(index ? [{ retain: index }] : []),
      ...documento,
      ...(length ? [{ delete: length }] : []),
    ]
    quill.updateContents(cambio as never, 'user')
    // Behind it, or the next letter would take its place.
    quill.setSelection(index + largoDe(documento))
  }
  return (
    <BotonIcono
      icono="content_paste"
      etiqueta="Pegar con formato (Word, Excel, web)"
      tamano={20}
      alPresionar={pegar}
    />
  )
}

const VISTAS = ['Visual', 'HTML'] as const

/** The editor of long texts that are kept as HTML: as they will look, or as they are written. */
export function EditorDescripcionHtml({
  valor = '',
  alCambiar,
  guardarImagen,
  etiqueta,
  pista = 'Describe el artículo. Puedes pegar desde Word.',
  altura = 200,
  autoFocus,
}: PropsEditorHtml) {
  const id = useId()
  const { lugar, quill, fuente, setFuente, decir } = useQuill({
    valor,
    alCambiar,
    guardarImagen,
    etiqueta,
    pista,
    autoFocus,
  })
  const verFuente = (si: boolean) => {
    if (!quill) return
    // Whoever only looked at it has changed nothing.
    if (!si && fuente !== htmlDe(quill)) quill.setContents(htmlADocumento(fuente) as never, 'user')
    // What has the focus now goes away.
    flushSync(() => setFuente(si ? htmlDe(quill) : undefined))
    if (si) document.getElementById(id)?.focus()
    else quill.focus()
  }

  return (
    <Marco style={{ ['--alto' as string]: `${altura}px` }}>
      <Tabs
        value={fuente === undefined ? 'Visual' : 'HTML'}
        onChange={(_, vista) => verFuente(vista === 'HTML')}
        aria-label={`Vista de ${etiqueta}`}
      >
        {VISTAS.map(vista => (
          <Tab key={vista} {...marca('tarjeta', vista)} value={vista} label={vista} />
        ))}
      </Tabs>
      {quill && fuente === undefined && (
        <div className="cabeza">
          <BarraFormato
            quill={quill}
            imagenes={<BotonesImagen quill={quill} guardarImagen={guardarImagen} />}
          >
            <BotonPegar quill={quill} guardarImagen={guardarImagen} />
          </BarraFormato>
        </div>
      )}
      <div ref={lugar} hidden={fuente !== undefined} />
      {fuente !== undefined && (
        <textarea
          {...marca('campoTexto', `${etiqueta} en HTML`)}
          id={id}
          aria-label={`${etiqueta} en HTML`}
          placeholder="<p>Descripción en HTML...</p>"
          spellCheck={false}
          value={fuente}
          onChange={({ target }) => {
            setFuente(target.value)
            decir(target.value)
          }}
        />
      )}
    </Marco>
  )
}

/** From the start: nothing leads back to the text that stood there before. */
function mostrar(quill: Quill, html: string) {
  quill.setContents(htmlADocumento(html) as never, 'silent')
  quill.history.clear()
}

/** A text without anything in it is no text. */
function htmlDe(quill: Quill): string {
  const { ops } = quill.getContents()
  return quill.getLength() <= 1 && ops.length <= 1 ? '' : documentoAHtml(ops as Documento)
}

const LECTORES: Readonly<Record<string, (texto: string, quill: Quill) => Documento>> = {
  // As with Ctrl+V, which knows the ways of Word and others; but what follows begins a new line.
  'text/html': (html, quill) => {
    const documento = quill.clipboard.convert({ html }).ops as Documento
    const { insert } = documento.at(-1) ?? {}
    return typeof insert === 'string' && insert.endsWith('\n') ? documento : [...documento, { insert: '\n' }]
  },
  // What looks like a tag in it is text: "tuerca <M8>".
  'text/plain': texto => [{ insert: `${texto.replace(/\r\n?/g, '\n').trim()}\n` }],
}

/** Whoever may not read it by a button pastes by the means of his device. */
const comoPegar = () =>
  `No se pudo leer lo que copiaste. ${conDedo() ? 'Mantén el dedo sobre el texto y elige “Pegar”.' : 'Haz clic en el texto y presiona Ctrl+V.'}`

/** A text, or a picture alone; fails where the clipboard may not be read. */
async function leerPortapapeles(quill: Quill): Promise<Documento | Blob | undefined> {
  for (const elemento of await navigator.clipboard.read()) {
    for (const [tipo, leer] of Object.entries(LECTORES)) {
      if (!elemento.types.includes(tipo)) continue
      const documento = leer(await (await elemento.getType(tipo)).text(), quill)
      if (documento.some(({ insert }) => typeof insert !== 'string' || insert.trim())) return documento
    }
    const imagen = elemento.types.find(tipo => IMAGENES.includes(tipo))
    if (imagen) return await elemento.getType(imagen)
  }
  return undefined
}
