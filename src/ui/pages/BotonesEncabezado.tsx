import { MenuMasOpciones } from '../dialogs/MenuMasOpciones'
import { Boton } from '../fields/Boton'
import { BotonIcono } from '../fields/BotonIcono'
import { useCabenEtiquetas, usePantallaAngosta } from '../pantalla'
import { type AccionEncabezado, type Acciones, accionesDe } from './accionesEncabezado'
import { useSobran } from './useSobran'

const ESTILOS = { normal: 'texto', principal: 'relleno', destacado: 'tonal' } as const
const ESTILOS_ICONO = { normal: 'normal', principal: 'relleno', destacado: 'tonal' } as const

/** `conTexto`: there is room for its words. */
function BotonAccion({ accion, conTexto }: { accion: AccionEncabezado; conTexto: boolean }) {
  const { estilo = 'normal', habilitado = true, icono, etiqueta, explicacion, ocupado, alPresionar } = accion
  const comun = { icono, etiqueta, explicacion, ocupado, alPresionar, deshabilitado: !habilitado }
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
}

const PESOS = { normal: 0, destacado: 1, principal: 2 } as const
const peso = ({ estilo = 'normal' }: AccionEncabezado) => PESOS[estilo]

/**
 * The commands of a page as buttons: the plain ones, "Más opciones", and at the edge of the screen, on every page, what
 * it is for. Where the title lacks its place the last plain ones fold into the menu; on a phone the words go, and what the page is
 * for stands first.
 */
export function BotonesEncabezado({ acciones: todas, enLinea = 2 }: PropsAcciones) {
  const acciones = accionesDe(todas)
  const angosta = usePantallaAngosta()
  const cabenEtiquetas = useCabenEtiquetas()
  const aLaVista = angosta ? acciones.slice(0, enLinea) : acciones.filter(({ enMenu }) => !enMenu)
  const planas = angosta ? aLaVista : aLaVista.filter(accion => !peso(accion))
  const [sobran, marca] = useSobran(
    angosta ? 1 : planas.length,
    aLaVista.map(({ etiqueta }) => etiqueta).join(),
  )
  const antes = angosta ? aLaVista : planas.slice(0, planas.length - sobran)
  const despues = angosta ? [] : aLaVista.filter(peso).sort((a, b) => peso(a) - peso(b))
  const conTexto = cabenEtiquetas && !(angosta && sobran)
  const botones = (suyas: readonly AccionEncabezado[]) =>
    suyas.map(accion => <BotonAccion key={accion.etiqueta} accion={accion} conTexto={conTexto} />)
  return (
    <>
      <span ref={marca} hidden />
      {botones(antes)}
      <MenuMasOpciones
        opciones={acciones.filter(accion => !antes.includes(accion) && !despues.includes(accion))}
      />
      {botones(despues)}
    </>
  )
}
