import ButtonBase from '@mui/material/ButtonBase'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useRef } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { medidaDePrecio } from '#business/article/claveDeMedida'
import { imagenesArticulo } from '#business/article/imagenesArticulo'
import { RetratoArticulo } from '#business/article/RetratoArticulo'
import { ubicacionCorta } from '#business/article/ubicacion'
import { seVeCosto, seVeProveedor, seVeUrlWeb } from '#business/article/visibilidad'
import { costoConIva } from '#business/price/precioConIva'
import { precioHoy } from '#business/price/precioHoy'
import { MarcaFit } from '#features/autoparts/puertas'
import { ChipClaveSat } from '#features/invoicing/puertas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { abrirRuta } from '#nav/routes/navegador'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { FilaDeslizable } from '#ui/lists/FilaDeslizable'
import { porTema } from '#ui/porTema'
import { EtiquetaColor } from '#ui/text/EtiquetaColor'
import { formatearDinero } from '#ui/text/formato'
import { enRenglones, enUnRenglon } from '#ui/text/recorte'
import { obtenerCarritoLocal } from '../CarritoLocal'
import { ChipStock } from '../ChipStock'
import { elegirCantidadRapida } from '../cart/abrirCarrito'
import { codigosProveedor, resumenGruposEtiquetas } from '../etiquetasArticulo'
import { obtenerListaLinks } from '../links/ListaLinks'
import { OtrasSucursales } from '../OtrasSucursales'
import { abrirIngresoRapido } from '../quick/abrirIngresoRapido'
import { abrirCompatibles } from '../relations/abrirCompatibles'
import { estaRelacionado } from '../relations/relaciones'
import { rangosCoincidencia } from '../search/resaltar'
import { TextoResaltado } from '../search/TextoResaltado'
import { compartirArticulo } from '../share/compartirArticulo'
import { verFotos } from '../share/verFotos'
import type { ControladorListaArticulos } from './ControladorListaArticulos'
import { esElectrica, fichaDe } from './filtrosArticulos'
import { volarAlCarrito } from './vueloCarrito'

const Tarjeta = styled('article')(
  porTema(({ palette }) => ({
    display: 'grid',
    gridTemplateColumns: 'auto minmax(0, 1fr) auto auto auto',
    alignItems: 'center',
    gap: '0 12px',
    height: '100%',
    padding: '0 6px 0 8px',
    // As the rows of every list.
    '--fondo': palette.background.paper,
    borderBottom: `1px solid ${palette.divider}`,
    backgroundColor: 'var(--fondo)',
    overflow: 'hidden',
    '@media (hover: hover)': {
      '&:hover': { backgroundColor: `color-mix(in srgb, ${palette.marca.acento} 7%, var(--fondo))` },
    },
    '&.en-carrito': {
      '--fondo': `color-mix(in srgb, ${palette.marca.suave} 40%, ${palette.background.paper})`,
    },
    '&.elegida': { boxShadow: `inset 3px 0 0 ${palette.marca.acento}` },
    '& .textos': { position: 'relative', minWidth: 0, lineHeight: 1.25 },
    // Out of the way of the figures, which stand in line.
    '& .con-compatibles': { paddingRight: 44 },
    '& .con-compatibles > button': { position: 'absolute', right: 0, top: 'calc(50% - 22px)' },
    '& h2': { ...enUnRenglon, margin: 0, font: 'inherit', fontSize: 14, fontWeight: 600, lineHeight: 1.25 },
    '& mark': { backgroundColor: 'transparent', color: palette.primary.main, fontWeight: 800 },
    '& .datos': { display: 'flex', fontSize: 13, lineHeight: '16px', color: palette.text.secondary },
    // What is long gives way first: a code of sixty letters pushes nothing else out of the line.
    '& .datos > *': { ...enUnRenglon, flexShrink: 1e6 },
    '& .datos > .etiqueta-color': { flexShrink: 0 },
    '& .datos > .corto': { flexShrink: 1 },
    '& .datos > .entero': { flexShrink: 0 },
    // These give way before any code. Where a few letters would be all that is left of one, it goes whole.
    '& .datos > .menores': { display: 'flex', flexWrap: 'wrap', flexShrink: 1e12, height: 16 },
    // A name alone stands in the middle of its row.
    '& .datos > .menores:empty': { display: 'none' },
    '& .menores > span': { ...enUnRenglon, flex: '1 1 10ch', maxWidth: 'max-content' },
    '& .menores > :first-of-type': { flex: '1e6 1 20ch' },
    '& .datos > :not(:first-of-type, .etiqueta-color)::before': { content: '" · "', whiteSpace: 'pre' },
    '& .datos > .menores:not(:first-of-type)::before': { content: '""', height: 16 },
    '& .datos > * + .menores > span::before, & .menores > span + span::before': {
      content: '" · "',
      whiteSpace: 'pre',
    },
    '& .datos > * + .etiqueta-color': { marginLeft: 6 },
    // A badge is no higher than the line, or it would push the name out of the row.
    '& .datos .etiqueta-color': { paddingBlock: 0, lineHeight: 'inherit', verticalAlign: 'top' },
    '& .precio': { minWidth: 100, textAlign: 'right', lineHeight: 1.1, fontVariantNumeric: 'tabular-nums' },
    '& .precio strong': { display: 'block', fontSize: 15.5, fontWeight: 700 },
    '& .precio small': { fontSize: 13, fontWeight: 400 },
    '& .precio span': { fontSize: 13, color: palette.text.secondary },
    '& .stock': { fontSize: 13, textAlign: 'right', fontVariantNumeric: 'tabular-nums' },
    '& .acciones': { position: 'relative', display: 'flex', alignItems: 'center', gap: 2 },
    '& .acciones button': { padding: 6 },
    // A phone: the name has the whole width and two lines, for at its end parts differ.
    '&.angosta': {
      gridTemplateColumns: 'auto minmax(0, 1fr) auto auto',
      gridTemplateRows: 'minmax(0, 1fr) auto',
      gap: '0 8px',
      padding: '2px 4px 2px 8px',
    },
    position: 'relative',
    '&.angosta .textos': { display: 'contents' },
    '&.angosta .con-compatibles h2': { paddingRight: 44 },
    '&.angosta .con-compatibles > button': { right: 4, top: 0, width: 44, height: 30, padding: 0 },
    '&.angosta .foto': { gridRow: 'span 2' },
    '&.angosta h2': {
      gridColumn: '2 / -1',
      ...enRenglones(2),
      whiteSpace: 'normal',
      overflowWrap: 'anywhere',
      // With two lines below it, just what the row has room for: one pixel more, and it covers the line to the next.
      lineHeight: '16px',
      paddingRight: 8,
    },
    '&.angosta .lineas': { gridColumn: 2, minWidth: 0 },
    '&.angosta .datos': { lineHeight: '15px' },
    '&.angosta .existencia': { flexShrink: 0 },
    // Nothing runs into the price: first go the notes, whole, then the place is cut, and last whether it fits.
    '&.angosta .datos > .etiqueta-color': { flexShrink: 1, minWidth: 0, overflow: 'hidden' },
    // The drawer stands at the end of a place: its last letters need the room of the dot.
    '&.angosta .datos > .corto': { flexShrink: 1e3, marginLeft: 5, letterSpacing: '-0.02em' },
    '&.angosta .datos > .corto::before': { content: 'none' },
    '&.angosta .avisos': { display: 'flex', flexWrap: 'wrap', height: 15 },
    '&.angosta .avisos::before': { content: 'none' },
    '&.angosta .avisos > .etiqueta-color': { marginLeft: 4, padding: '0 5px 0 3px' },
    // Codes that have no room left go whole: of three cut ones nobody reads any.
    '&.angosta .codigos': { display: 'flex', flexWrap: 'wrap', height: 15 },
    '&.angosta .codigos > span': { ...enUnRenglon, maxWidth: '100%' },
    '&.angosta .codigos > :not(:first-of-type)::before': { content: '" · "', whiteSpace: 'pre' },
    '&.angosta .precio': { minWidth: 0, lineHeight: '15px' },
    '&.angosta .acciones button': { position: 'relative', minHeight: 30, minWidth: 44, padding: '2px 8px' },
    // A finger may miss it by as much as the name leaves free.
    '&.angosta .acciones button::before': { content: '""', position: 'absolute', inset: '-11px 0 -3px' },
    '&.angosta .con-compatibles ~ .acciones button::before': { inset: '0 0 -3px' },
    '&.compacta': { gridTemplateColumns: 'minmax(0, 1fr) auto auto', gridTemplateRows: 'minmax(0, 1fr)' },
    '&.compacta:has(> .foto)': { gridTemplateColumns: 'auto minmax(0, 1fr) auto auto' },
    '&.compacta .foto': { gridRow: 'auto' },
    '&.compacta .textos': { display: 'block' },
    '&.compacta .datos': { ...enUnRenglon, display: 'block' },
  })),
)

/** Over the corner of the cart: beside it, it would push price and stock out of line. */
const Unidades = styled('span')(
  porTema(({ palette }) => ({
    position: 'absolute',
    top: -2,
    right: -2,
    minWidth: 18,
    padding: '0 5px',
    borderRadius: 9,
    backgroundColor: palette.primary.main,
    color: palette.primary.contrastText,
    fontSize: 12,
    fontWeight: 700,
    lineHeight: '18px',
    textAlign: 'center',
    pointerEvents: 'none',
  })),
)

interface PropsTarjeta {
  articulo: Articulo
  lista: ControladorListaArticulos
  angosta: boolean
  /** Only photo, name, price and stock, and how its supplier calls it. */
  compacta: boolean
  /** The one that keys and preview mean. */
  elegida: boolean
  /** All else that belongs to it stands beside the list. */
  conVistaPrevia: boolean
}

/** One product of the list. */
export const TarjetaArticulo = observer((props: PropsTarjeta) => {
  const { articulo, lista, angosta, compacta, elegida, conVistaPrevia } = props
  const { consulta } = lista
  const { marcando } = lista.lista
  const carrito = useRef<HTMLButtonElement>(null)
  const conCompatibles = !conVistaPrevia && !marcando && !compacta && estaRelacionado(articulo)
  const { pagado, oferta } = precioHoy(articulo)
  const medida = medidaDePrecio(articulo)
  const enCarrito = marcando ? 0 : obtenerCarritoLocal().unidadesDe(articulo.idArticulo)
  const clases = [
    angosta && 'angosta',
    compacta && 'compacta',
    enCarrito > 0 && 'en-carrito',
    elegida && 'elegida',
  ]
  const costo = seVeCosto() && articulo.precioCompra > 0
  const bajoElPrecio = oferta ?? (costo && `Costo ${formatearDinero(costoConIva(articulo))}`)
  const tarjeta = (
    <Tarjeta
      className={clases.filter(Boolean).join(' ')}
      // A long press on a phone, the right button of a mouse.
      onContextMenu={evento => {
        if (marcando) return
        evento.preventDefault()
        void elegirCantidadRapida(articulo)
      }}
    >
      {/* Letters alone are not worth the room that names need there. */}
      {(!compacta || lista.hayFotos) && (
        <Foto articulo={articulo} lado={angosta ? 40 : 30} abre={!marcando} />
      )}
      <div className={conCompatibles ? 'textos con-compatibles' : 'textos'}>
        {conCompatibles && (
          <BotonIcono
            icono="hub_outlined"
            etiqueta="Compatibles"
            tamano={20}
            alPresionar={() => abrirCompatibles(articulo)}
          />
        )}
        <h2>
          <TextoResaltado texto={articulo.nombre} busqueda={consulta} />
        </h2>
        {compacta ? (
          <CodigosProveedor articulo={articulo} busqueda={consulta} />
        ) : (
          <Datos articulo={articulo} lista={lista} angosta={angosta} />
        )}
      </div>
      {!angosta && (
        <span className="stock">
          <ChipStock articulo={articulo} />
        </span>
      )}
      <div className="precio">
        <strong>
          {formatearDinero(pagado)}
          {medida && <small>/{medida}</small>}
        </strong>
        {compacta ? <ChipStock articulo={articulo} /> : <span>{bajoElPrecio}</span>}
      </div>
      {!marcando && (
        <div className="acciones">
          {!angosta && !conVistaPrevia && !lista.menuEtiquetasAbierto && (
            <OtrasAcciones articulo={articulo} lista={lista} />
          )}
          <BotonIcono
            icono="add_shopping_cart_outlined"
            etiqueta="Agregar al carrito"
            tamano={20}
            ref={carrito}
            alPresionar={() => {
              lista.agregarAlCarrito(articulo)
              if (carrito.current) void volarAlCarrito(carrito.current)
            }}
          />
          {enCarrito > 0 && <Unidades title="En carrito">{enCarrito}</Unidades>}
        </div>
      )}
    </Tarjeta>
  )
  if (marcando) return tarjeta
  const alDeslizar = () => lista.agregarAlCarrito(articulo)
  return (
    <FilaDeslizable
      derecha={{ icono: 'add_shopping_cart', color: '#2E7D32', alDeslizar }}
      izquierda={{ icono: 'share', color: '#1565C0', alDeslizar: () => compartirArticulo(articulo) }}
    >
      {tarjeta}
    </FilaDeslizable>
  )
})

/** On a tablet no preview has them; beside its tags there is no room. */
const OtrasAcciones = ({ articulo, lista }: Pick<PropsTarjeta, 'articulo' | 'lista'>) => (
  <>
    <BotonIcono
      icono="share_outlined"
      etiqueta="Compartir con precio"
      tamano={20}
      alPresionar={() => compartirArticulo(lista.tomar(articulo))}
    />
    {puedeEditarArticulos() && (
      <BotonIcono
        icono="inventory_outlined"
        etiqueta="Ingreso rápido de stock"
        tamano={20}
        // Its place is kept, or price and stock would stand out of line.
        deshabilitado={articulo.esServicio}
        alPresionar={() => abrirIngresoRapido(lista.tomar(articulo))}
      />
    )}
  </>
)

interface PropsFoto {
  articulo: Articulo
  lado: number
  abre: boolean
}

/** Whoever orders goes by them. */
const CodigosProveedor = ({ articulo, busqueda }: { articulo: Articulo; busqueda: string }) =>
  seVeProveedor() && (
    <div className="datos">
      <TextoResaltado texto={codigosProveedor(articulo)} busqueda={busqueda} />
    </div>
  )

/** The small picture; a tap shows all of them. */
function Foto({ articulo, lado, abre }: PropsFoto) {
  const fotos = imagenesArticulo(articulo)
  const miniatura = <RetratoArticulo articulo={articulo} lado={lado} />
  if (fotos.length === 0 || !abre) return <span className="foto">{miniatura}</span>
  return (
    <ButtonBase
      className="foto"
      aria-label={`Ver fotos de ${articulo.nombre}`}
      onClick={() => void verFotos(articulo)}
    >
      {miniatura}
    </ButtonBase>
  )
}

/** One as shops write them stays whole where the line is short: its first letters are those of all others. */
const SKU_USUAL = 20

/** What was searched for stands in nothing else of it. */
function halladoPorProveedor({ nombre, sku, skuProveedor, claveProveedor }: Articulo, busqueda: string) {
  const loTiene = (texto: string) => rangosCoincidencia(texto, busqueda).length > 0
  return [skuProveedor, claveProveedor].some(loTiene) && ![nombre, sku].some(loTiene)
}

type PropsDatos = Pick<PropsTarjeta, 'articulo' | 'lista' | 'angosta'>

const Datos = observer(({ articulo, lista, angosta }: PropsDatos) => {
  const { consulta, mejorCoincidencia } = lista
  const { sku, nombreDepartamento = '', nombreCategoriaArticulo = '', ubicacion } = articulo
  const lugar = [nombreDepartamento, nombreCategoriaArticulo].filter(nombre => nombre.trim()).join(' › ')
  const proveedor = seVeProveedor() ? codigosProveedor(articulo) : ''
  const grupos = angosta ? '' : resumenGruposEtiquetas(articulo.etiquetas)
  const conSat = moduloEnUso('cfdi')
  const { activa, fit } = lista.paraVehiculo
  const queda = activa && <MarcaFit fit={fit.de(articulo)} corta={angosta} />
  const avisos = <AvisosPieza articulo={articulo} lista={lista} angosta={angosta} />
  const donde = ubicacion.trim() && (
    // Cut off it would end before the number that one looks for.
    <span className="corto">{angosta ? ubicacionCorta(ubicacion) : ubicacion}</span>
  )
  const codigosPieza = <CodigosPieza articulo={articulo} lista={lista} angosta={angosta} />
  const suyo = sku.trim() && (
    <span className={sku.length <= SKU_USUAL ? 'entero' : undefined}>
      {!angosta && 'SKU: '}
      <TextoResaltado texto={sku} busqueda={consulta} />
    </span>
  )
  const deProveedor = proveedor && (
    <span>
      <TextoResaltado texto={proveedor} busqueda={consulta} />
    </span>
  )
  // At the end a phone has no room for it.
  const primeroProveedor = angosta && halladoPorProveedor(articulo, consulta)
  if (angosta)
    return (
      <div className="lineas">
        <div className="datos">
          <span className="existencia">
            <ChipStock articulo={articulo} />
          </span>
          {queda}
          <span className="avisos">
            {avisos}
            <LinkRoto articulo={articulo} angosta />
          </span>
          {donde}
        </div>
        <div className="datos">
          <span className="codigos">
            {primeroProveedor && deProveedor}
            {codigosPieza}
            {suyo}
            {!primeroProveedor && deProveedor}
            <OtrasSucursales articulo={articulo} />
            {conSat && <ChipClaveSat articulo={articulo} corta />}
          </span>
        </div>
      </div>
    )
  return (
    <div className="datos">
      {/* On a phone it would hide where the product lies; it stands first anyway. */}
      {mejorCoincidencia === articulo && (
        <EtiquetaColor texto="Mejor coincidencia" color="#4CAF50" icono="auto_awesome" />
      )}
      {queda}
      {avisos}
      {codigosPieza}
      {donde}
      {suyo}
      {deProveedor}
      <LinkRoto articulo={articulo} />
      <span className="menores">
        {lugar && <span>{lugar}</span>}
        <OtrasSucursales articulo={articulo} />
        {grupos && <span>Grupos: {grupos}</span>}
        {conSat && <ChipClaveSat articulo={articulo} />}
      </span>
    </div>
  )
})

/** Its page on the web is gone: a click leads to all of those. A finger would miss it, and finds it on the product's page. */
const LinkRoto = observer(({ articulo, angosta }: { articulo: Articulo; angosta?: boolean }) => {
  const link = seVeUrlWeb() ? obtenerListaLinks().deArticulo(articulo) : undefined
  if (link?.estado !== 'ROTO') return null
  const insignia = { texto: 'Link roto', color: '#FF5252', icono: 'link_off' }
  return angosta ? (
    <EtiquetaColor {...insignia} soloSigno />
  ) : (
    <EtiquetaColor
      {...insignia}
      titulo={link.detalle || undefined}
      alPresionar={() => abrirRuta('/articulos-links')}
    />
  )
})

/** What an auto part is known by; nothing for all else. */
const CodigosPieza = observer(({ articulo, lista, angosta }: PropsDatos) => {
  const ficha = lista.paraVehiculo.activa && fichaDe(articulo)
  if (!ficha) return null
  return (
    <>
      {ficha.numero_parte && (
        <span>
          #<TextoResaltado texto={ficha.numero_parte} busqueda={lista.consulta} />
        </span>
      )}
      {ficha.marca_pieza && <span>{ficha.marca_pieza}</span>}
      {!angosta && ficha.oem_principal && (
        <span>
          OEM: <TextoResaltado texto={ficha.oem_principal} busqueda={lista.consulta} />
        </span>
      )}
    </>
  )
})

/** What has to be said when it is sold. */
const AvisosPieza = observer(({ articulo, lista, angosta }: PropsDatos) => {
  const { activa } = lista.paraVehiculo
  const ficha = fichaDe(articulo)
  const casco = moduloEnUso('cascos_cambio') && ficha?.requiere_casco
  return (
    <>
      {casco && <EtiquetaColor texto="Casco" color="#E64A19" icono="battery_charging_full_outlined" />}
      {activa && esElectrica(ficha) && (
        // Beside the old part that most of them have to bring, a phone has no room for the word.
        <EtiquetaColor texto="Eléctrica" color="#FF8F00" icono="bolt_outlined" soloSigno={angosta && casco} />
      )}
    </>
  )
})
