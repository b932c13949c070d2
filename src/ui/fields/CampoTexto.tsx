import {
  type ChangeEvent,
  type CompositionEvent,
  type FocusEvent,
  type InputHTMLAttributes,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  type Ref,
  type TextareaHTMLAttributes,
  useEffect,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { marca, type TipoControl } from '#nav/keyboard/marcas'
import { mostrarAviso } from '../dialogs/avisos'
import { intentar } from '../dialogs/intentar'
import { BotonEscanear } from '../scanner/BotonEscanear'
import { interpretarEscaneo } from '../scanner/lecturaEscaneo'
import { conMiles } from '../text/formato'
import { Icono } from '../text/Icono'
import { BotonIcono } from './BotonIcono'
import { CajaCampo } from './CajaCampo'
import { enfocarSiguiente } from './enfocarSiguiente'
import { idAyuda, MarcoCampo } from './MarcoCampo'
import { esTextoOculto, type FormaTexto, fallaDeNumero, limpiarTexto } from './textoCampo'

export interface PropsCampoTexto extends FormaTexto {
  valor: string
  alCambiar?: (valor: string) => void
  /** Stands above the field and names it. */
  etiqueta?: string
  /** Inside the empty field; alone, it names it. */
  pista?: string
  /**
   * For screen readers, where no label stands above it and the hint says too little; of a field for codes, what is scanned
   * where its label doesn't say that.
   */
  nombre?: string
  ayuda?: ReactNode
  error?: string
  /** A number may be below zero. */
  negativos?: boolean
  /** From 2 lines on, Enter makes a new line; the field grows up to `lineasMaximas`. */
  lineas?: number
  lineasMaximas?: number
  /** One text that is only long, as an address: Enter leads on from it or sends it, too, and Shift+Enter makes a new line. */
  deCorrido?: boolean
  soloLectura?: boolean
  /** With `soloLectura`: the field opens a picker by click, Enter or blank. */
  alTocar?: () => unknown
  /** What it opens may be typed as well, where there are keys: a phone's own would cover half the page. */
  conTeclas?: boolean
  /** What is wrong with a text that is no value: no form saves with it. */
  ilegible?: string
  deshabilitado?: boolean
  requerido?: boolean
  sinCorreccion?: boolean
  /** Mostly typed anew, as every number is: whoever comes into the field writes over its old text. */
  deNuevo?: boolean
  autoFocus?: boolean
  compacto?: boolean
  icono?: string
  /** At its start and its end, for instance a `BotonIcono`. */
  inicio?: ReactNode
  final?: ReactNode
  /** Enter in a field of one line, or of one text. */
  alEnviar?: (valor: string) => unknown
  alEntrar?: () => void
  /** Also where the field goes away while somebody types in it. */
  alSalir?: (valor: string) => unknown
  alTeclear?: (evento: KeyboardEvent<HTMLElement>) => void
  refCampo?: Ref<HTMLInputElement | HTMLTextAreaElement>
  /** For the browser's own memory of forms: "username", "current-password", "one-time-code". */
  autocompletar?: string
  /** What the keyboard layer takes it for. */
  control?: TipoControl
  /** Ids of a list that its keys move through, and of the entry that they are on. */
  lista?: { id: string; actual?: string }
}

type Elemento = HTMLInputElement | HTMLTextAreaElement

const MAYUSCULAS = { palabras: 'words', todas: 'characters' } as const

const TECLADOS = {
  texto: undefined,
  cifras: 'numeric',
  entero: 'numeric',
  decimal: 'decimal',
  dinero: 'decimal',
  telefono: 'tel',
  rfc: undefined,
  correo: 'email',
  web: 'url',
  codigo: undefined,
  secreto: undefined,
  pin: 'numeric',
} as const

/** "Código de barras" in the middle of a sentence; a "SKU" stays one. */
const enFrase = (nombre: string) =>
  /^.\p{Lu}/u.test(nombre) ? nombre : nombre.charAt(0).toLowerCase() + nombre.slice(1)

const esNumero = (tipo: PropsCampoTexto['tipo']) =>
  tipo === 'entero' || tipo === 'decimal' || tipo === 'dinero'
const esDeVarias = ({ lineas = 1, lineasMaximas = 1 }: PropsCampoTexto) => lineas > 1 || lineasMaximas > 1
/** A question or a message, which may be long. */
const seManda = ({ deCorrido, alEnviar }: PropsCampoTexto, { shiftKey } = { shiftKey: false }) =>
  Boolean(deCorrido && alEnviar && !shiftKey)
/** It opens a picker. */
const abrePorTocar = ({ soloLectura, alTocar, deshabilitado }: PropsCampoTexto) =>
  soloLectura && alTocar && !deshabilitado

/** No blur tells of a field that goes with its page: what was typed there would be lost. */
function useSalida(valor: string, alSalir: PropsCampoTexto['alSalir']) {
  const escrito = useRef(false)
  const salir = useRef(() => {})
  useLayoutEffect(() => {
    salir.current = () => {
      escrito.current = false
      void intentar(alSalir, valor)
    }
  })
  useEffect(() => () => void (escrito.current && salir.current()), [])
  const anotar = () => {
    escrito.current = true
  }
  return { anotar, salir: () => salir.current() }
}

/** What happens while somebody types. */
function useEscritura(props: PropsCampoTexto) {
  const { valor, alCambiar, tipo, filtro, maximo, mayusculas, alEnviar, alTocar } = props
  const recienEnfocado = useRef(false)
  const yaEstuvo = useRef(false)
  const [escribiendo, setEscribiendo] = useState(false)
  const { anotar, salir } = useSalida(valor, props.alSalir)
  const limpiar = (texto: string) => limpiarTexto(texto, { tipo, mayusculas, filtro, maximo })

  const corregir = (target: Elemento) => {
    const escrito = target.value
    const limpio = limpiar(escrito)
    if (limpio !== escrito) {
      // Put right here and now, or the cursor would jump to the end.
      const cursor = limpiar(escrito.slice(0, target.selectionStart ?? escrito.length)).length
      target.value = limpio
      target.setSelectionRange(cursor, cursor)
    }
    if (limpio !== valor) alCambiar?.(limpio)
  }

  return {
    escribiendo,
    limpiar,
    deCampo: {
      onChange(evento: ChangeEvent<Elemento>) {
        anotar()
        // An accent or a word of a phone's keyboard that is still being put together breaks when the text is changed.
        if ((evento.nativeEvent as InputEvent).isComposing) alCambiar?.(evento.target.value)
        else corregir(evento.target)
      },
      onCompositionEnd: (evento: CompositionEvent<Elemento>) => corregir(evento.currentTarget),
      onKeyDown(evento: KeyboardEvent<Elemento>) {
        props.alTeclear?.(evento)
        if (evento.defaultPrevented || evento.nativeEvent.isComposing) return
        const formulario = evento.currentTarget.closest<HTMLElement>('[data-pasos]')
        if (props.deCorrido && !alEnviar && evento.key === 'Enter' && !evento.shiftKey) {
          if (enfocarSiguiente(formulario)) evento.preventDefault()
        } else if (abrePorTocar(props) && (evento.key === 'Enter' || evento.key === ' ')) {
          evento.preventDefault()
          // In a form Enter leads on from a day that is chosen already.
          const sigue = evento.key === 'Enter' && valor !== '' && enfocarSiguiente(formulario)
          if (!sigue) void intentar(alTocar)
        } else if (alEnviar && evento.key === 'Enter' && (!esDeVarias(props) || seManda(props, evento))) {
          evento.preventDefault()
          void intentar(alEnviar, valor)
        }
      },
      // The old text is marked, by key and by click.
      onFocus(evento: FocusEvent<Elemento>) {
        props.alEntrar?.()
        if (tipo === 'dinero') setEscribiendo(true)
        const campo = evento.target
        if (!esNumero(tipo) && !props.deNuevo) {
          // By key one would come before the first letter of a note, and write in front of it. A click goes where it was made, and what
          // is marked by then is to be replaced.
          if (esDeVarias(props) && !yaEstuvo.current)
            queueMicrotask(() => {
              if (campo.selectionEnd === 0) campo.setSelectionRange(campo.value.length, campo.value.length)
            })
          yaEstuvo.current = true
          return
        }
        // After whoever listens has put the plain number in. To select is to take the cursor, which may have moved on by then.
        queueMicrotask(() => document.activeElement === campo && campo.select())
        recienEnfocado.current = true
      },
      onBlur() {
        setEscribiendo(false)
        salir()
      },
      onMouseUp(evento: MouseEvent<Elemento>) {
        const campo = evento.currentTarget
        if (recienEnfocado.current && campo.selectionStart === campo.selectionEnd) campo.select()
        recienEnfocado.current = false
      },
    },
  }
}

/** The arrow, an icon and `$` are the field, too; a button beside them isn't, nor is a menu that it opens. */
function tocarMarco({ target, currentTarget }: MouseEvent<HTMLElement>) {
  const parte = target as Element
  if (!currentTarget.contains(parte) || parte.closest('input, textarea, button')) return
  const campo = currentTarget.querySelector<Elemento>('input, textarea')
  campo?.focus()
  campo?.click()
}

const antesDe = ({ icono, inicio, tipo, compacto }: PropsCampoTexto) =>
  (icono || inicio || tipo === 'dinero') && (
    <div className="junto">
      {inicio}
      {icono && <Icono nombre={icono} tamano={compacto ? 18 : 20} style={{ margin: '0 4px' }} />}
      {tipo === 'dinero' && <span aria-hidden>$</span>}
    </div>
  )

interface Despues {
  nombre: string
  limpiar: (texto: string) => string
  aLaVista: boolean
  setALaVista: (aLaVista: boolean) => void
}

function despuesDe(props: PropsCampoTexto, { nombre, limpiar, aLaVista, setALaVista }: Despues) {
  const { tipo, final, soloLectura, deshabilitado, compacto, valor, alCambiar } = props
  const abre = abrePorTocar(props)
  const escanea = tipo === 'codigo' && !soloLectura && !deshabilitado
  const leerConCamara = (leido: string) => {
    const { texto, esQrEtiqueta } = interpretarEscaneo(leido)
    if (esQrEtiqueta) mostrarAviso(nombre, 'Eso es un QR de etiqueta (nombre|clave), no un código de barras.')
    else {
      // In a longer text it is the number of what stands there.
      const antes = esDeVarias(props) && valor.trim() ? `${valor.trimEnd()} ` : ''
      alCambiar?.(limpiar(antes + texto.toUpperCase()))
    }
  }
  return (
    (final || escanea || esTextoOculto(tipo) || abre) && (
      <div className="junto">
        {final}
        {escanea && (
          <BotonEscanear
            titulo={`Escanear ${enFrase(props.nombre || nombre) || 'código de barras'}`}
            tamano={compacto ? 18 : 20}
            alLeer={leerConCamara}
          />
        )}
        {esTextoOculto(tipo) && (
          <BotonIcono
            icono={aLaVista ? 'visibility_off_outlined' : 'visibility_outlined'}
            etiqueta={aLaVista ? 'Ocultar' : 'Mostrar'}
            tamano={20}
            // Tab leads to the next field: what is typed blind would be lost on a button.
            sinTab
            alPresionar={() => setALaVista(!aLaVista)}
          />
        )}
        {abre && !final && <Icono nombre="arrow_drop_down" />}
      </div>
    )
  )
}

/** What a phone's keyboard does with the text: nothing to a password, not even to its first letter. */
function ayudaAlEscribir({ tipo = 'texto', mayusculas, sinCorreccion }: PropsCampoTexto) {
  const literal = sinCorreccion || tipo !== 'texto'
  return {
    inputMode: TECLADOS[tipo],
    autoCapitalize:
      tipo === 'rfc' ? 'characters' : mayusculas ? MAYUSCULAS[mayusculas] : literal ? 'none' : undefined,
    autoCorrect: literal ? 'off' : undefined,
    spellCheck: literal ? false : undefined,
  }
}

/** The text field of every form. Its text belongs to whoever shows it. */
export function CampoTexto(props: PropsCampoTexto) {
  const { valor, etiqueta = '', pista = '', tipo = 'texto', lineas = 1, lineasMaximas = 2 } = props
  const { icono, compacto, soloLectura, requerido, lista, refCampo } = props
  const id = useId()
  const [aLaVista, setALaVista] = useState(false)
  const { escribiendo, limpiar, deCampo } = useEscritura(props)
  const varias = esDeVarias(props)
  const numero = esNumero(tipo)
  const abre = abrePorTocar(props)
  const nombre = etiqueta.trim() || props.nombre || pista.trim()
  const malNumero = numero
    ? fallaDeNumero(valor, {
        entero: tipo === 'entero',
        cantidad: tipo !== 'dinero',
        negativos: props.negativos,
      })
    : undefined
  const ilegible = props.ilegible ?? malNumero
  const falla = props.error ?? malNumero
  const despues = despuesDe(props, { nombre, limpiar, aLaVista, setALaVista })

  const clases = [
    'caja-campo',
    numero && 'numero',
    compacto && 'compacto',
    soloLectura && !props.alTocar && 'fijo',
    abre && 'abre',
    despues && 'termina',
  ]
  const comunes: InputHTMLAttributes<Elemento> & TextareaHTMLAttributes<Elemento> = {
    ...marca(props.control ?? (abre ? 'boton' : 'campoTexto'), nombre, icono),
    ...(tipo === 'codigo' && { 'data-codigos': true }),
    ...(ilegible && { 'data-ilegible': ilegible }),
    id,
    value: tipo === 'dinero' && !escribiendo ? conMiles(valor) : valor,
    placeholder: pista.trim() === etiqueta.trim() ? undefined : pista,
    disabled: props.deshabilitado,
    readOnly: soloLectura && !(props.conTeclas && teclado.hayTeclado),
    autoFocus: props.autoFocus,
    autoComplete: props.autocompletar ?? 'off',
    'aria-label': etiqueta.trim() ? undefined : nombre || undefined,
    'aria-describedby': idAyuda(id),
    'aria-required': requerido,
    'aria-invalid': Boolean(falla),
    'aria-haspopup': abre ? 'dialog' : undefined,
    'aria-controls': lista?.id,
    'aria-activedescendant': lista?.actual,
    ...ayudaAlEscribir(props),
    enterKeyHint: seManda(props) ? 'send' : varias ? 'enter' : icono === 'search' ? 'search' : 'done',
    ...deCampo,
    onClick: abre ? () => void intentar(props.alTocar) : undefined,
  }

  return (
    <MarcoCampo id={id} etiqueta={etiqueta} requerido={requerido} ayuda={props.ayuda} error={falla}>
      <CajaCampo className={clases.filter(Boolean).join(' ')} onClick={tocarMarco}>
        {antesDe(props)}
        {varias ? (
          <textarea
            {...comunes}
            ref={refCampo as Ref<HTMLTextAreaElement>}
            rows={lineas}
            style={{
              minHeight: `calc(${lineas}lh + 22px)`,
              maxHeight: `calc(${Math.max(lineas, lineasMaximas)}lh + 22px)`,
            }}
          />
        ) : (
          <input
            {...comunes}
            ref={refCampo as Ref<HTMLInputElement>}
            type={esTextoOculto(tipo) && !aLaVista ? 'password' : 'text'}
          />
        )}
        {despues}
        <span className="borde" />
      </CajaCampo>
    </MarcoCampo>
  )
}
