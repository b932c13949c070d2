import { observer } from 'mobx-react-lite'
import {
  type Dispatch,
  type ReactNode,
  type SetStateAction,
  useCallback,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { nuevoUuid } from '#data/database/ids'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { regresar } from '#nav/routes/navegador'
import { useAlRegresar, useEstaALaVista } from '#nav/routes/pagina'
import { preguntarSalida } from '#ui/dialogs/preguntarSalida'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { useOcupado } from '#ui/fields/useOcupado'
import { useOtraVez } from '#ui/fields/useOtraVez'
import { conDedo } from '#ui/pantalla'
import { formatearDinero } from '#ui/text/formato'
import { ErrorFormula, ErrorSinMonto } from './EvaluadorFormula'
import { type CargoCapturado, leerCargo, leerCargoCapturado } from './leerCargo'

interface PropsCaptura {
  etiqueta: string
  pista: string
  /** While there is no amount to be read. */
  ayuda?: string
  /** What else that amount means. */
  detalle?: (monto: number) => string | false
  boton: string
  /** Tonal where the page has a more important one. */
  variante?: 'relleno' | 'tonal'
  inicial?: string
  /** Of `useBorrador`, where the field goes away for a while: what was typed is there again. */
  borrador?: Borrador
  /**
   * Writes it under `id`, which stays the same until the text changes: pressed twice it is one line. Answers what is wrong, or
   * false when the user thought better of it.
   */
  anotar: (cargo: CargoCapturado, id: string) => Promise<boolean | string>
  /** What the text may mean instead: drawn above the field, and `elegir` writes one of them as Enter would. */
  sugerencias?: (texto: string, elegir: (hacer: Escribir) => Promise<void>) => ReactNode
  /** Takes the code of goods that a scanner reads, with the "3*" that was typed before it. Without it, too, no code is an amount. */
  alEscanear?: (leido: string) => unknown
  /** In place of reading an amount; nothing where there is nothing to choose. */
  alEnviar?: (texto: string) => Escribir | undefined
}

/** Under that identity, as `anotar`. */
export type Escribir = (id: string) => Promise<boolean | string>

const VECES = /^\s*[\d.,/]+\s*\*\s*$/
const nuevo = (texto: string) => ({ texto, id: nuevoUuid() })

type Escrito = ReturnType<typeof nuevo>
export type Borrador = [Escrito, Dispatch<SetStateAction<Escrito>>]

export const useBorrador = (inicial = ''): Borrador => useState(() => nuevo(inicial))

/** A charge that stands there typed is easily forgotten: a step back asks first. `enviar` answers whether it was entered. */
function usePorAnotar(hay: boolean, enviar: () => Promise<boolean>) {
  const salir = useRef(async () => {})
  useLayoutEffect(() => {
    salir.current = async () => {
      const respuesta = await preguntarSalida()
      if (respuesta === 'salir' || (respuesta === 'guardar' && (await enviar())))
        regresar(undefined, { rutaAlterna: '/' })
    }
  })
  const alRegresar = useCallback(() => {
    void salir.current()
    return true
  }, [])
  useAlRegresar(hay ? alRegresar : undefined)
}

/** As on an adding machine: what "6*300 archivos" comes to is read before Enter. */
export const CapturaRenglon = observer(function Captura({
  etiqueta,
  pista,
  ayuda,
  detalle,
  boton,
  variante = 'relleno',
  inicial = '',
  borrador,
  anotar,
  sugerencias,
  alEnviar,
  alEscanear,
}: PropsCaptura) {
  const propio = useBorrador(inicial)
  const [escrito, setEscrito] = borrador ?? propio
  const [falla, setFalla] = useState('')
  const campo = useRef<HTMLInputElement>(null)
  const alAbrir = Boolean(inicial) || !conDedo()
  const aLaVista = useEstaALaVista()
  // Whoever has chosen another place for it, or a product, goes on typing, also where a menu has just given the cursor back to its button.
  // So does who comes back from another page.
  // biome-ignore lint/correctness/useExhaustiveDependencies: label and hint name what is typed next
  useEffect(() => {
    if (alAbrir && aLaVista) campo.current?.focus()
  }, [etiqueta, pista, aLaVista])
  useAtajos(10, [], {
    alEscanear(codigo) {
      if (!alEscanear) return setFalla('Eso es un código, no un monto')
      // What the scanner had typed into the field is gone from it by now.
      const [veces = ''] = VECES.exec(campo.current?.value ?? '') ?? []
      if (veces) setEscrito(nuevo(''))
      return alEscanear?.(veces + codigo)
    },
  })
  const leido = leerCargoCapturado(escrito.texto)
  const enPalabras = ({ monto, concepto }: CargoCapturado) =>
    [`${formatearDinero(monto)} ${concepto}`, detalle?.(monto)].filter(Boolean).join(' · ')
  const sinMonto = `Escribe un monto al inicio, por ejemplo: ${pista.split(' · ')[0]}`
  const leer: Escribir = async id => {
    const cargo = leerCargo(escrito.texto)
    return cargo.monto ? anotar(cargo, id) : sinMonto
  }
  const otraVez = useOtraVez()
  const anotado = useRef(false)
  const [ocupado, escribir] = useOcupado(async (hacer: Escribir) => {
    anotado.current = false
    try {
      const hecho = await hacer(escrito.id)
      anotado.current = hecho === true
      if (typeof hecho === 'string') return setFalla(hecho)
      if (hecho) otraVez.anotar()
      // The next line may have been begun meanwhile.
      if (hecho) setEscrito(ahora => (ahora === escrito ? nuevo('') : ahora))
    } catch (error) {
      if (!(error instanceof ErrorFormula)) throw error
      setFalla(error instanceof ErrorSinMonto ? sinMonto : error.message)
    }
  })
  const enviar = () => {
    const hacer = alEnviar ? alEnviar(escrito.texto) : leer
    return hacer ? escribir(hacer) : setFalla('Ningún producto se llama así')
  }
  usePorAnotar(!inicial && Boolean(leido?.monto), async () => {
    await enviar()
    return anotado.current
  })
  const elegir = async (hacer: Escribir) => {
    await escribir(hacer)
    campo.current?.focus()
  }
  return (
    <>
      {sugerencias?.(escrito.texto, elegir)}
      <CampoTexto
        etiqueta={etiqueta}
        pista={pista}
        valor={escrito.texto}
        alCambiar={texto => {
          setFalla('')
          setEscrito(nuevo(texto))
        }}
        error={falla}
        // Where a product is meant, a figure is no money.
        ayuda={leido && !alEnviar ? enPalabras(leido) : ayuda}
        // Pressed twice it has nothing more to say.
        alEnviar={() => escrito.texto.trim() && enviar()}
        refCampo={campo}
        autoFocus={alAbrir}
      />
      <Boton
        variante={variante}
        etiqueta={boton}
        ocupado={ocupado}
        alPresionar={async () => {
          if (escrito.texto.trim() || !otraVez.esLaMisma) await enviar()
          // The next line, or what is wrong with this one, is typed without another tap.
          campo.current?.focus()
        }}
      />
    </>
  )
})
