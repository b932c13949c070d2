/*
 * Shows an article's data as a part on a card, with buttons to edit its sheet or to make variants
 * of it. The card gathers the rows of the sheet, the equivalent codes and the vehicles, and from
 * all of them decides whether it is empty. An empty one appears only for an article still in the
 * catalogue, where it can be filled in. Codes and vehicles count only with `compatibilidad` on. As
 * observers, the card and its list of vehicles follow the shared lists, so nothing has to be
 * handed back after an edit.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { Articulo } from '#business/article/Articulo'
import { precioConIva } from '#business/price/precioConIva'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { buscar } from '#registry'
import { avisarHecho } from '#ui/dialogs/avisos'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { TarjetaSeccion } from '#ui/pages/TarjetaSeccion'
import { FilaCopiable } from '#ui/text/FilaCopiable'
import { formatearDinero } from '#ui/text/formato'
import { Icono } from '#ui/text/Icono'
import { seUsanFichas } from '../DatosFicha'
import { obtenerRefacciones } from '../IndiceRefacciones'
import { etiquetaVehiculo, textoAplicacion, textoEquivalente, textoMedidasCriticas } from '../textos'
import { etiquetaDe, POSICIONES } from '../vocabulario'
import { editarFicha } from './abrirFicha'
import { generarVariantes } from './generarVariantes'

/**
 * Also frames the electrical warning and the note on an empty card, not only the list of vehicles.
 */
const Lineas = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 6,
  padding: '8px 0',
  fontSize: 14,
  '& h3': { margin: 0, fontSize: 13, fontWeight: 500, color: palette.text.secondary },
  '& ul': { margin: 0, padding: 0, listStyle: 'none', display: 'grid', gap: 4 },
  '& small': { display: 'block', fontSize: 13, color: palette.text.secondary },
  '& .electrica': { display: 'flex', alignItems: 'center', gap: 6, fontWeight: 600 },
}))

/**
 * The notice depends on the answer of `editarFicha`: without a truthy one, nothing is announced.
 */
async function editar(articulo: Articulo) {
  if (await editarFicha(articulo)) avisarHecho('Datos técnicos actualizados', 'Ficha técnica')
}

interface PropsTarjeta {
  articulo: Articulo
  /** There is room for few words … */
  angosta?: boolean
  /** … and beside a list for none on its buttons: whoever has a mouse reads them under it. */
  sinRotulos?: boolean
}

/**
 * The two flags on room come from the card's own props, which it spreads into each button as they
 * are.
 */
interface PropsAccion extends Omit<PropsTarjeta, 'articulo'> {
  icono: string
  etiqueta: string
  alPresionar: () => unknown
}

/**
 * `sinRotulos` wins over `angosta`: with both, the button is a bare icon. With `angosta` alone it
 * is text without an icon, and with neither it has both. The flags are taken out here so that they
 * don't reach the button as props.
 */
const Accion = ({ angosta, sinRotulos, icono, ...boton }: PropsAccion) =>
  sinRotulos ? (
    <BotonIcono {...boton} icono={icono} tamano={18} />
  ) : (
    <Boton variante="texto" {...boton} icono={angosta ? undefined : icono} />
  )

type Fila = readonly [etiqueta: string, valor: string, icono: string]

/** What its sheet says; of prices and cores only where the shop works with them. */
function filasDe(ficha: ReturnType<ReturnType<typeof obtenerRefacciones>['fichaDe']>): readonly Fila[] {
  // `unica` is the default and tells nobody where a part goes, so it is turned into an empty text
  // and its row drops out below.
  const posicion =
    ficha?.posicion_pieza === 'unica' ? '' : etiquetaDe(POSICIONES, ficha?.posicion_pieza ?? '')
  // Prices are kept without tax and shown with it: at a rate of 16 %, 100 would read as 116.
  // Missing and 0 both give an empty text.
  const pagado = (precio: number | undefined) => (precio ? formatearDinero(precioConIva(precio)) : '')
  const conPrecios = ficha && moduloEnUso('niveles_precio_cliente')
  // An old part that is asked for gets its row even with an amount of 0: `pagado` gives an empty
  // text there, and `$0.00` takes its place.
  const conCasco = ficha?.requiere_casco && moduloEnUso('cascos_cambio')
  // The order here is the order on the card. Labels have to differ from each other, as they serve
  // as React keys.
  const filas: readonly Fila[] = [
    ['Número de parte', ficha?.numero_parte ?? '', 'tag'],
    ['OEM', ficha?.oem_principal ?? '', 'verified_outlined'],
    ['Marca', ficha?.marca_pieza ?? '', 'sell_outlined'],
    ['Posición', posicion, 'swap_horiz'],
    ['Medida', ficha?.medida_pieza ?? '', 'straighten'],
    ['Vehículos', ficha?.es_universal && moduloEnUso('compatibilidad') ? 'Universal' : '', 'all_inclusive'],
    ['Muestra física', ficha ? textoMedidasCriticas(ficha) : '', 'straighten'],
    ['Mecánico c/IVA', conPrecios ? pagado(ficha.precio_mecanico) : '', 'build_outlined'],
    ['Taller c/IVA', conPrecios ? pagado(ficha.precio_taller) : '', 'car_repair'],
    ['Flotilla c/IVA', conPrecios ? pagado(ficha.precio_mayoreo_refac) : '', 'local_shipping_outlined'],
    ['Depósito por casco', conCasco ? pagado(ficha.importe_casco) || '$0.00' : '', 'published_with_changes'],
  ]
  // An empty text is how a row says that it doesn't apply. `$0.00` is a text like any other and
  // stays.
  return filas.filter(([, valor]) => valor)
}

const Aplicaciones = observer(({ articulo }: { articulo: Articulo }) => {
  const refacciones = obtenerRefacciones()
  return (
    <Lineas>
      <h3>Esta pieza sirve a</h3>
      <ul>
        {refacciones.aplicacionesEnOrden(articulo).map(aplicacion => {
          // An application can outlast its vehicle. Its line stays, with words in place of the
          // name, so that position, years and notes aren't lost from view.
          const vehiculo = refacciones.vehiculos.porUuid(aplicacion.idVehiculo)
          return (
            <li key={aplicacion.idUuid}>
              {vehiculo ? etiquetaVehiculo(vehiculo) : 'Vehículo que ya no está en el catálogo'}
              <small>{textoAplicacion(aplicacion)}</small>
            </li>
          )
        })}
      </ul>
    </Lineas>
  )
})

/** What is known of an article as a part: how it is called elsewhere, what it fits, what trade customers pay. */
export const TarjetaFichaRefaccion = observer(({ articulo, ...ancho }: PropsTarjeta) => {
  const refacciones = obtenerRefacciones()
  // While the lists are still loading, a part with plenty of data would look like one without any,
  // and the card would wrongly say that nothing has been captured.
  if (!seUsanFichas() || articulo.esServicio || !refacciones.cargado) return null
  const ficha = refacciones.fichaDe(articulo)
  const compatibilidad = moduloEnUso('compatibilidad')
  // Needed here only for their number; `Aplicaciones` asks for them in order when it is drawn.
  const aplicaciones = compatibilidad ? refacciones.aplicacionesDe(articulo) : []
  const equivalentes = compatibilidad ? refacciones.equivalentesEnOrden(articulo) : []
  const dichas = filasDe(ficha)
  // Told on a line of its own and not among the rows, which is why `vacia` has to ask for it
  // separately.
  const electrica = ficha?.tipo_garantia === 'sin_garantia_electrica'
  // The sum is worked out before the comparison: 2 rows, no vehicle and 1 code make 3, so the card
  // isn't empty. A part with nothing but the electrical warranty isn't either.
  const vacia = dichas.length + aplicaciones.length + equivalentes.length === 0 && !electrica
  // One that was sold and is gone from the catalogue can only be looked at.
  const vigente = buscar('ListaArticulos').porUuid(articulo.idUuid) !== undefined
  // The note on an empty card invites somebody to fill it in, which can't be done for an article
  // that is gone. If something is known of it, the card still appears, without buttons.
  if (vacia && !vigente) return null
  return (
    <TarjetaSeccion
      icono="build_circle_outlined"
      titulo={ancho.angosta ? 'Ficha técnica' : 'Ficha técnica, compatibilidad y almacén'}
      accesorio={
        vigente &&
        puedeEditarArticulos() && (
          <>
            {compatibilidad && (
              <Accion
                {...ancho}
                icono="account_tree_outlined"
                etiqueta="Variantes"
                alPresionar={() => generarVariantes(articulo)}
              />
            )}
            <Accion {...ancho} icono="edit_outlined" etiqueta="Ficha" alPresionar={() => editar(articulo)} />
          </>
        )
      }
    >
      {dichas.map(([etiqueta, valor, icono]) => (
        <FilaCopiable key={etiqueta} etiqueta={etiqueta} valor={valor} icono={icono} />
      ))}
      {equivalentes.length > 0 && (
        <FilaCopiable
          etiqueta="Equivalentes"
          valor={equivalentes.map(textoEquivalente).join(', ')}
          icono="compare_arrows"
          lineas={4}
        />
      )}
      {electrica && (
        <Lineas>
          <span className="electrica">
            <Icono nombre="bolt" tamano={16} /> Eléctrica: sin devolución instalada
          </span>
        </Lineas>
      )}
      {aplicaciones.length > 0 && <Aplicaciones articulo={articulo} />}
      {vacia && <Lineas>Sin número de parte, medidas críticas ni aplicaciones capturadas aún.</Lineas>}
    </TarjetaSeccion>
  )
})
