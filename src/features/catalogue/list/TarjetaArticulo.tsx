import ButtonBase from '@mui/material/ButtonBase'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { BotonIcono } from '#ui/campos/BotonIcono'
import { Casilla } from '#ui/campos/Casilla'
import { MiniaturaArticulo } from '#ui/imagenes/MiniaturaArticulo'
import { abrirVisorPantallaCompleta } from '#ui/imagenes/visores'
import { FilaDeslizable } from '#ui/listas/FilaDeslizable'
import { porTema } from '#ui/porTema'
import { velo } from '#ui/temas'
import { formatearDinero } from '#ui/textos/formato'
import type { Articulo } from '../Articulo'
import { obtenerCarritoLocal } from '../CarritoLocal'
import { ChipStock, InsigniaArticulo } from '../ChipStock'
import { elegirCantidadRapida } from '../cart/abrirCarrito'
import { codigosProveedor, resumenGruposEtiquetas, textoOtrasSucursales } from '../etiquetasArticulo'
import { precioConIva } from '../precios'
import { imagenesArticulo } from '../puertas'
import { TextoResaltado } from '../search/TextoResaltado'
import { seVeCosto, seVeProveedor } from '../visibilidad'
import type { ControladorListaArticulos } from './ControladorListaArticulos'
import { volarAlCarrito } from './vueloCarrito'

const Tarjeta = styled('article')(
  porTema(({ palette }) => ({
    display: 'flex',
    alignItems: 'center',
    gap: 12,
    height: '100%',
    padding: '0 12px',
    borderRadius: 14,
    border: `1px solid ${palette.marca.contorno}`,
    backgroundColor: palette.background.paper,
    overflow: 'hidden',
    '&.en-carrito': {
      borderColor: velo(palette.marca.acento, 0.48),
      backgroundColor: `color-mix(in srgb, ${palette.marca.suave} 40%, ${palette.background.paper})`,
    },
    '&.elegida': { borderColor: palette.marca.acento, boxShadow: `inset 3px 0 0 ${palette.marca.acento}` },
    '&.marcada': { backgroundColor: velo(palette.marca.errorSuave, 0.35) },
    '& .cuerpo': { flex: '1 1 0', minWidth: 0, display: 'grid', gap: 3 },
    '& h3': {
      margin: 0,
      fontSize: 14.5,
      fontWeight: 700,
      lineHeight: 1.25,
      overflow: 'hidden',
      display: '-webkit-box',
      WebkitBoxOrient: 'vertical',
      WebkitLineClamp: 2,
      overflowWrap: 'anywhere',
    },
    '& mark': { backgroundColor: 'transparent', color: palette.primary.main, fontWeight: 800 },
    '& .datos': {
      display: 'flex',
      flexWrap: 'wrap',
      alignItems: 'center',
      gap: '2px 10px',
      maxHeight: 42,
      overflow: 'hidden',
      fontSize: 12.5,
      color: palette.text.secondary,
    },
    '& .datos > span': {
      maxWidth: '100%',
      overflow: 'hidden',
      textOverflow: 'ellipsis',
      whiteSpace: 'nowrap',
    },
    '& .precio': { flexShrink: 0, minWidth: 88, textAlign: 'right', fontVariantNumeric: 'tabular-nums' },
    '& .precio strong': { display: 'block', fontSize: 17, fontWeight: 700, letterSpacing: -0.2 },
    '& .precio span': { fontSize: 11.5, color: palette.text.secondary },
    '& .acciones': { display: 'flex', alignItems: 'center', flexShrink: 0, marginRight: -6 },
    '&.angosta': { gap: 10, padding: '0 8px 0 10px' },
    '&.angosta h3': { fontSize: 14 },
    '&.angosta .precio': { minWidth: 0 },
    '&.angosta .precio strong': { fontSize: 16 },
    // Whole pieces, as many as fit.
    '&.angosta .datos': { maxHeight: 20 },
    '&.compacta h3': { WebkitLineClamp: 1 },
  })),
)

const Unidades = styled('span')(
  porTema(({ palette }) => ({
    minWidth: 22,
    padding: '0 6px',
    borderRadius: 11,
    backgroundColor: palette.primary.main,
    color: palette.primary.contrastText,
    fontSize: 12.5,
    fontWeight: 700,
    lineHeight: '22px',
    textAlign: 'center',
  })),
)

interface PropsTarjeta {
  articulo: Articulo
  lista: ControladorListaArticulos
  /** A phone: less around the name. */
  angosta: boolean
  compacta: boolean
  /** Shown in the preview beside the list. */
  elegida: boolean
}

/** One product of the list. */
export const TarjetaArticulo = observer(({ articulo, lista, angosta, compacta, elegida }: PropsTarjeta) => {
  const { consulta } = lista
  const eliminando = lista.modo === 'eliminar'
  const marcada = eliminando && lista.marcas.uuids.has(articulo.idUuid)
  const enCarrito = eliminando ? 0 : obtenerCarritoLocal().unidadesDe(articulo.idArticulo)
  const clases = [
    angosta && 'angosta',
    compacta && 'compacta',
    marcada && 'marcada',
    !eliminando && enCarrito > 0 && 'en-carrito',
    elegida && 'elegida',
  ]
  const fotos = imagenesArticulo(articulo)
  const miniatura = <MiniaturaArticulo url={fotos[0]} lado={compacta ? 44 : 50} />
  const tarjeta = (
    <Tarjeta
      className={clases.filter(Boolean).join(' ')}
      // A long press on a phone, the right button of a mouse.
      onContextMenu={evento => {
        if (eliminando) return
        evento.preventDefault()
        void elegirCantidadRapida(articulo)
      }}
    >
      {eliminando && (
        <Casilla
          solo
          etiqueta={`Marcar ${articulo.nombre}`}
          valor={marcada}
          alCambiar={() => lista.marcas.alternar(articulo)}
        />
      )}
      {fotos.length > 0 && !eliminando ? (
        <ButtonBase
          aria-label={`Ver fotos de ${articulo.nombre}`}
          onClick={() => void abrirVisorPantallaCompleta(0, articulo.nombre, fotos)}
        >
          {miniatura}
        </ButtonBase>
      ) : (
        miniatura
      )}
      <div className="cuerpo">
        <h3>
          <TextoResaltado texto={articulo.nombre} busqueda={consulta} />
        </h3>
        <Datos articulo={articulo} lista={lista} angosta={angosta} />
      </div>
      <div className="precio">
        <strong>{formatearDinero(precioConIva(articulo.precioVenta))}</strong>
        <span>
          {!angosta && seVeCosto() && articulo.precioCompra > 0
            ? `Costo c/IVA: ${formatearDinero(precioConIva(articulo.precioCompra))}`
            : articulo.unidadMedida === 'KG'
              ? 'por kilo c/IVA'
              : 'c/IVA'}
        </span>
      </div>
      {!eliminando && (
        <div className="acciones">
          {enCarrito > 0 && <Unidades title="En carrito">{enCarrito}</Unidades>}
          <BotonIcono
            icono="add_shopping_cart_outlined"
            etiqueta="Agregar al carrito"
            tamano={22}
            alPresionar={({ currentTarget }) => {
              lista.agregarAlCarrito(articulo)
              void volarAlCarrito(currentTarget)
            }}
          />
        </div>
      )}
    </Tarjeta>
  )
  if (eliminando || compacta) return tarjeta
  const alDeslizar = () => lista.agregarAlCarrito(articulo)
  return (
    <FilaDeslizable derecha={{ icono: 'add_shopping_cart', color: '#2E7D32', alDeslizar }}>
      {tarjeta}
    </FilaDeslizable>
  )
})

const Datos = observer(
  ({ articulo, lista, angosta }: Pick<PropsTarjeta, 'articulo' | 'lista' | 'angosta'>) => {
    const { consulta, mejorCoincidencia } = lista
    const { sku, nombreDepartamento = '', ubicacion, stockOtras } = articulo
    const proveedor = seVeProveedor() ? codigosProveedor(articulo) : ''
    const grupos = angosta ? '' : resumenGruposEtiquetas(articulo.etiquetas)
    return (
      <div className="datos">
        <ChipStock articulo={articulo} />
        {mejorCoincidencia === articulo && (
          <InsigniaArticulo texto="Mejor coincidencia" color="#4CAF50" icono="auto_awesome" />
        )}
        {sku.trim() && (
          <span>
            SKU: <TextoResaltado texto={sku} busqueda={consulta} />
          </span>
        )}
        {ubicacion.trim() && <InsigniaArticulo texto={ubicacion} color="#8D6E63" icono="shelves" />}
        {proveedor && (
          <span>
            <TextoResaltado texto={proveedor} busqueda={consulta} />
          </span>
        )}
        {!angosta && nombreDepartamento.trim() && <span>Depto: {nombreDepartamento}</span>}
        {grupos && <span>Grupos: {grupos}</span>}
        {stockOtras.length > 0 && (
          <InsigniaArticulo
            texto={textoOtrasSucursales(stockOtras)}
            color="#607D8B"
            icono="storefront_outlined"
          />
        )}
      </div>
    )
  },
)
