import { MenuMasOpciones } from '../dialogs/MenuMasOpciones'
import { Boton } from '../fields/Boton'
import { BotonIcono } from '../fields/BotonIcono'
import { useAnchoVentana, useCabenEtiquetas, usePantallaAngosta } from '../pantalla'
import { type AccionEncabezado, type Acciones, accionesDe } from './accionesEncabezado'

const ESTILOS = { normal: 'texto', principal: 'relleno', destacado: 'tonal' } as const
const ESTILOS_ICONO = { normal: 'normal', principal: 'relleno', destacado: 'tonal' } as const

/** `conTexto`: there is room for its words. */
function BotonAccion({ accion, conTexto }: { accion: AccionEncabezado; conTexto: boolean }) {
  const { estilo = 'normal', habilitado = true, icono, etiqueta, ocupado, alPresionar } = accion
  const comun = { icono, etiqueta, ocupado, alPresionar, deshabilitado: !habilitado }
  return conTexto ? (
    <Boton {...comun} variante={ESTILOS[estilo]} />
  ) : (
    <BotonIcono {...comun} estilo={ESTILOS_ICONO[estilo]} />
  )
}

interface PropsAcciones {
  acciones: Acciones
  /** How many stay outside the menu where there is little room. */
  enLinea?: number
  /** What stands before them on the bar. */
  titulo?: string
}

const PESOS = { normal: 0, destacado: 1, principal: 2 } as const
const peso = ({ estilo = 'normal' }: AccionEncabezado) => PESOS[estilo]

/** The way back, the sign of the page, the menu and the edges. */
const ANCHO_FIJO = 160
const ancho = (texto: string) => 7.5 * texto.length
const anchoBoton = (accion: AccionEncabezado) => (peso(accion) ? 58 : 40) + ancho(accion.etiqueta)

/** What the page is for stays in sight, and of the plain ones the first that leave the title its place. */
function losQueCaben(acciones: readonly AccionEncabezado[], espacio: number) {
  let libre = espacio
  return acciones
    .toSorted((a, b) => peso(b) - peso(a))
    .filter(accion => {
      libre -= anchoBoton(accion)
      return libre >= 0 || peso(accion) > 0
    })
}

/**
 * The commands of a page as buttons: the plain ones, "Más opciones", and at the edge of the screen, on every page, what
 * it is for. The later ones fold into the menu where there is no room; on a phone what the page is for stands first.
 */
export function BotonesEncabezado({ acciones: todas, enLinea = 2, titulo = '' }: PropsAcciones) {
  const acciones = accionesDe(todas)
  const angosta = usePantallaAngosta()
  const espacio = useAnchoVentana() - ANCHO_FIJO - Math.min(ancho(titulo), 200)
  const enFila = angosta
    ? acciones.slice(0, enLinea)
    : losQueCaben(
        acciones.filter(({ enMenu }) => !enMenu),
        espacio,
      ).toSorted((a, b) => peso(a) - peso(b))
  const detras = acciones.filter(accion => !enFila.includes(accion))
  const [antes, despues] = angosta
    ? [enFila, []]
    : [enFila.filter(accion => !peso(accion)), enFila.filter(accion => peso(accion))]
  const conTexto =
    useCabenEtiquetas() && (!angosta || enFila.reduce((suma, uno) => suma + anchoBoton(uno), 0) <= espacio)
  const botones = (suyas: readonly AccionEncabezado[]) =>
    suyas.map(accion => <BotonAccion key={accion.etiqueta} accion={accion} conTexto={conTexto} />)
  return (
    <>
      {botones(antes)}
      <MenuMasOpciones opciones={detras} />
      {botones(despues)}
    </>
  )
}
