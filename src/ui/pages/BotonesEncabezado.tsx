import { MenuMasOpciones } from '../dialogs/MenuMasOpciones'
import { Boton } from '../fields/Boton'
import { BotonIcono } from '../fields/BotonIcono'
import { useCabenEtiquetas, usePantallaAngosta } from '../pantalla'
import { type AccionEncabezado, type Acciones, accionesDe } from './accionesEncabezado'

const ESTILOS = { normal: 'texto', principal: 'relleno', destacado: 'tonal' } as const
const ESTILOS_ICONO = { normal: 'normal', principal: 'relleno', destacado: 'tonal' } as const

function BotonAccion({ accion }: { accion: AccionEncabezado }) {
  const { estilo = 'normal', habilitado = true, icono, etiqueta, ocupado, alPresionar } = accion
  const comun = { icono, etiqueta, ocupado, alPresionar, deshabilitado: !habilitado }
  return useCabenEtiquetas() ? (
    <Boton {...comun} variante={ESTILOS[estilo]} />
  ) : (
    <BotonIcono {...comun} estilo={ESTILOS_ICONO[estilo]} />
  )
}

interface PropsAcciones {
  acciones: Acciones
  /** How many stay outside the menu where there is little room. */
  enLinea?: number
}

const PESOS = { normal: 0, destacado: 1, principal: 2 } as const
const peso = ({ estilo = 'normal' }: AccionEncabezado) => PESOS[estilo]

/**
 * The commands of a page as buttons: the plain ones, "Más opciones", and at the edge of the screen, on every page, what
 * it is for. On a phone that stands first, and the later ones fold into the menu.
 */
export function BotonesEncabezado({ acciones: todas, enLinea = 2 }: PropsAcciones) {
  const acciones = accionesDe(todas)
  const angosta = usePantallaAngosta()
  const enFila = angosta
    ? acciones.slice(0, enLinea)
    : acciones.filter(({ enMenu }) => !enMenu).toSorted((a, b) => peso(a) - peso(b))
  const detras = acciones.filter(accion => !enFila.includes(accion))
  const [antes, despues] = angosta
    ? [enFila, []]
    : [enFila.filter(accion => !peso(accion)), enFila.filter(accion => peso(accion))]
  const botones = (suyas: readonly AccionEncabezado[]) =>
    suyas.map(accion => <BotonAccion key={accion.etiqueta} accion={accion} />)
  return (
    <>
      {botones(antes)}
      <MenuMasOpciones opciones={detras} />
      {botones(despues)}
    </>
  )
}
