import DefaultPropsProvider from '@mui/material/DefaultPropsProvider'
import { keyframes, styled, useTheme } from '@mui/material/styles'
import { autorun } from 'mobx'
import { observer } from 'mobx-react-lite'
import {
  type ComponentProps,
  type Dispatch,
  memo,
  type ReactNode,
  type SetStateAction,
  useEffect,
  useInsertionEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react'
import { createPortal } from 'react-dom'
import { retenerTeclas } from '#nav/keyboard/retenerTeclas'
import { callarSegundoToque } from '#nav/routes/callarSegundoToque'
import { ponerCapa, seguirPila } from '#nav/routes/capas'
import type { Entrada } from '#nav/routes/Entrada'
import { buscarPagina, tituloDeRuta } from '#nav/routes/lugares'
import { navegador } from '#nav/routes/navegador'
import { ContextoEntrada } from '#nav/routes/pagina'
import { esRutaPrevia, esRutaRaiz } from '#nav/routes/rutas'
import { buscarOpcional } from '#registry'
import { ContenidoEmergente } from '#ui/dialogs/ContenidoEmergente'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { LimiteErrorModulo } from '#ui/pages/LimiteErrorModulo'
import { codigoPaginas as codigo } from './CodigoPaginas'
import { LimiteErrorCierre } from './LimiteErrorCierre'

const Lugar = styled('div')({ position: 'relative', flex: '1 1 0', minHeight: 0, overflow: 'hidden' })

const Pagina = styled('div')(({ theme: { palette } }) => ({
  position: 'absolute',
  inset: 0,
  isolation: 'isolate',
  display: 'flex',
  flexDirection: 'column',
  overflow: 'hidden',
  background: palette.background.default,
  outline: 'none',
}))

const aparecer = keyframes`from { opacity: 0 }`
const correr = keyframes`from { translate: -100% } to { translate: 400% }`

/** Code that is there in a moment shows no sign of being fetched. */
const EnCamino = styled('div')(({ theme: { palette } }) => ({
  position: 'absolute',
  inset: '0 0 auto',
  zIndex: 1200,
  height: 4,
  overflow: 'hidden',
  background: palette.marca.suave,
  animation: `${aparecer} 1ms 250ms backwards`,
  '&::after': {
    content: '""',
    display: 'block',
    width: '25%',
    height: '100%',
    background: palette.primary.main,
    animation: `${correr} 1.2s linear infinite`,
  },
}))

/** What stands already stays when the lists are read anew. */
const abiertas = new WeakSet<Entrada>()

/** An old phone reads fifty thousand products for a quarter of a minute: pages with gaps are better than none. */
const MS_DE_ESPERA = 2000
let tarda = false

/** What is typed meanwhile is for the page that comes. */
function Abriendo({ alTardar }: { alTardar: Dispatch<SetStateAction<number>> }) {
  useLayoutEffect(retenerTeclas, [])
  useEffect(() => {
    const reloj = setTimeout(() => {
      tarda = true
      alTardar(vez => vez + 1)
    }, MS_DE_ESPERA)
    return () => clearTimeout(reloj)
  }, [alTardar])
  return <EnCamino role="progressbar" aria-label="Abriendo" />
}

type PropiedadesPorOmision = ComponentProps<typeof DefaultPropsProvider>['value']

/** What an entry draws. Menus and dialogs that it opens land in `flotante`, so that they hide and return with it. */
function Entorno({
  entrada,
  flotante,
  children,
}: {
  entrada: Entrada
  flotante: HTMLElement
  children: ReactNode
}) {
  const { components } = useTheme()
  const propiedades = useMemo(() => {
    const dentro = { defaultProps: { container: flotante } }
    // A dialog that is an entry stands in `flotante` already, and the layers give the focus back.
    const { MuiDialog } = components ?? {}
    const enSuLugar = {
      defaultProps: { ...MuiDialog?.defaultProps, disablePortal: true, disableRestoreFocus: true },
    }
    return {
      ...components,
      MuiModal: dentro,
      MuiPopover: dentro,
      MuiPopper: dentro,
      ...(!entrada.esPagina && { MuiDialog: { ...MuiDialog, ...enSuLugar } }),
    } as PropiedadesPorOmision
  }, [components, flotante, entrada])
  return (
    <ContextoEntrada.Provider value={entrada}>
      <DefaultPropsProvider value={propiedades}>{children}</DefaultPropsProvider>
    </ContextoEntrada.Provider>
  )
}

/** Part of the document before anything in it asks for the focus. */
function useFlotante(): HTMLElement {
  const [flotante] = useState(() => document.createElement('div'))
  useInsertionEffect(() => {
    document.body.append(flotante)
    return () => flotante.remove()
  }, [flotante])
  return flotante
}

const VistaEmergente = observer(({ entrada }: { entrada: Entrada }) => {
  const flotante = useFlotante()
  useLayoutEffect(() => ponerCapa(entrada, { flotante }), [entrada, flotante])
  return createPortal(
    <Entorno entrada={entrada} flotante={flotante}>
      <ContenidoEmergente entrada={entrada} />
    </Entorno>,
    flotante,
  )
})

/** Fails where the code of a page couldn't be fetched, so that its boundary says so. */
const Contenido = observer(({ ruta }: { ruta: string }) => {
  const falla = codigo.falla(ruta)
  if (falla) throw falla
  const Vista = codigo.vista(ruta)
  return Vista && <Vista />
})

const VistaPagina = memo(({ entrada }: { entrada: Entrada }) => {
  const { nombre } = entrada
  const pagina = useRef<HTMLDivElement>(null)
  const flotante = useFlotante()
  useLayoutEffect(() => ponerCapa(entrada, { pagina: pagina.current!, flotante }), [entrada, flotante])
  const { modulo } = buscarPagina(nombre) ?? {}
  const titulo = tituloDeRuta(nombre)
  return (
    <Pagina ref={pagina} tabIndex={-1}>
      <Entorno entrada={entrada} flotante={flotante}>
        <LimiteErrorModulo
          claveModulo={modulo ?? nombre}
          tituloModulo={titulo}
          alReintentar={() => void codigo.pedir(nombre)}
          // The first pages lead nowhere, and nobody gets past the lock.
          encabezado={!esRutaRaiz(nombre) && !esRutaPrevia(nombre) && <EncabezadoPagina titulo={titulo} />}
        >
          <Contenido ruta={nombre} />
        </LimiteErrorModulo>
      </Entorno>
    </Pagina>
  )
})

declare module '#registry' {
  interface Servicios {
    /** Whether all lists are there that pages name somebody or something from. */
    NombresLeidos: () => boolean
  }
}

/**
 * Right after a start nobody knows yet who a customer is or what a product costs: a page would show, print and save that nobody
 * owes anything. The till and the tabs beside it don't wait: they know what to do without.
 */
function estaLista(entrada: Entrada): boolean {
  const { nombre } = entrada
  if (!codigo.vista(nombre) && !codigo.falla(nombre)) return false
  if (!abiertas.has(entrada)) {
    const espera = !esRutaRaiz(nombre) && !esRutaPrevia(nombre)
    const leidos = !espera || buscarOpcional('NombresLeidos')?.() !== false
    if (!leidos && !tarda) return false
    if (espera && leidos) tarda = false
    abiertas.add(entrada)
  }
  return true
}

/** Every page and dialog that is alive, in the order in which they came; layers put the right one in front. */
export const VistaPaginas = observer(() => {
  const { pagina, pila, apartadas } = navegador
  const vivas = [...pila, ...apartadas].sort((a, b) => a.numero - b.numero)
  const [, redibujar] = useState(0)
  useEffect(seguirPila, [])
  useEffect(callarSegundoToque, [])
  useEffect(() => autorun(() => navegador.pagina && void codigo.pedir(navegador.pagina.nombre)), [])
  return (
    <Lugar>
      <LimiteErrorCierre>
        {vivas.map(entrada =>
          entrada.esPagina ? (
            estaLista(entrada) && <VistaPagina key={entrada.id} entrada={entrada} />
          ) : (
            <VistaEmergente key={entrada.id} entrada={entrada} />
          ),
        )}
      </LimiteErrorCierre>
      {pagina && !estaLista(pagina) && <Abriendo alTardar={redibujar} />}
    </Lugar>
  )
})
