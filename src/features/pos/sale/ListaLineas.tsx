import { styled } from '@mui/material/styles'
import { computed } from 'mobx'
import { observer } from 'mobx-react-lite'
import { type DragEvent, useEffect, useRef, useState } from 'react'
import { imagenesArticulo } from '#business/article/imagenesArticulo'
import { detalleVariante } from '#business/article/VarianteProducto'
import { textoVisibleLinea } from '#business/document/textosDocumento'
import { importesDeLineas, precioVisto } from '#business/document/totales'
import { MarcaFit } from '#features/autoparts/puertas'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { abrirDetalleArticulo } from '#features/catalogue/puertas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { tienePermiso } from '#nav/access/permisos'
import { marca } from '#nav/keyboard/marcas'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { MiniaturaArticulo } from '#ui/images/MiniaturaArticulo'
import { ANCHO_PAGINA } from '#ui/pantalla'
import { velo } from '#ui/temas'
import { anchoCifra } from '#ui/text/anchoCifra'
import { cantidadPesada, formatearDinero } from '#ui/text/formato'
import { Icono } from '#ui/text/Icono'
import { articuloDeLinea } from '../articuloDeLinea'
import { fotosDeLinea } from '../fotosDeLinea'
import type { LineasVenta } from '../LineasVenta'
import type { LineaAbierta } from '../lineas'
import { DepositoPendiente } from '../parts/FilaPieza'
import type { PiezasVenta } from '../parts/PiezasVenta'
import { editarCantidad, editarPrecio, editarTexto, elegirImagen } from '../preguntas'

/** Below this width a line takes two rows. */
const ANCHO_TABLA = 640
/** … and three where its figures don't fit beside each other on a phone. */
const ANCHO_CIFRAS = 326
const ANCHO_DIGITO = 9.2

const Tabla = styled('ul')(({ theme: { palette } }) => ({
  margin: 0,
  padding: 0,
  listStyle: 'none',
  containerType: 'inline-size',
  overflow: 'clip',
  borderRadius: 12,
  border: `1px solid ${palette.marca.contorno}`,
  backgroundColor: palette.background.paper,
  '& .fila, & .cabeza': {
    display: 'grid',
    gridTemplateColumns: '40px minmax(0, 1fr) var(--cifras) 76px',
    gridTemplateAreas: '"foto texto cantidad precio importe acciones"',
    alignItems: 'center',
    columnGap: 10,
    padding: '6px 6px 6px 12px',
  },
  '& .cabeza': {
    position: 'sticky',
    top: 0,
    zIndex: 1,
    minHeight: 36,
    fontSize: 13,
    fontWeight: 800,
    letterSpacing: 0.2,
    color: palette.text.secondary,
    backgroundColor: palette.marca.campo,
  },
  '& .cabeza .numero': { textAlign: 'right', paddingRight: 8 },
  '& .cabeza .centro': { textAlign: 'center' },
  '& .fila': { borderTop: `1px solid ${palette.divider}`, touchAction: 'pan-y' },
  '& .fila.elegida': {
    backgroundColor: velo(palette.marca.acento, 0.1),
    boxShadow: `inset 4px 0 0 ${palette.marca.acento}`,
  },
  '& .fila.destino': { boxShadow: `inset 0 3px 0 ${palette.primary.main}` },
  '& .foto': { gridArea: 'foto', padding: 0, border: 0, background: 'none', cursor: 'pointer' },
  '& .texto': { gridArea: 'texto', minWidth: 0 },
  '& .plano': {
    padding: 0,
    border: 0,
    background: 'none',
    color: 'inherit',
    font: 'inherit',
    textAlign: 'start',
    cursor: 'pointer',
  },
  '& .nombre': { fontWeight: 600, lineHeight: 1.25, overflowWrap: 'anywhere' },
  '& .detalle': { fontSize: 13, color: palette.text.secondary },
  '& .variante': { textDecoration: 'underline dotted', textUnderlineOffset: 3 },
  '& .promo': { color: palette.success.main, fontWeight: 600 },
  '& .cantidad': { gridArea: 'cantidad', display: 'flex', alignItems: 'center', justifyContent: 'center' },
  '& .cifra': {
    minHeight: 36,
    minWidth: 44,
    padding: '0 8px',
    fontWeight: 600,
    fontVariantNumeric: 'tabular-nums',
    textAlign: 'right',
    textDecoration: 'underline dotted',
    textUnderlineOffset: 4,
    borderRadius: 8,
  },
  '& .cantidad .cifra': { textAlign: 'center', fontSize: 16, fontWeight: 700 },
  '& .precio': { gridArea: 'precio' },
  '& .importe': {
    gridArea: 'importe',
    textAlign: 'right',
    fontWeight: 700,
    fontSize: 16,
    fontVariantNumeric: 'tabular-nums',
    paddingRight: 8,
  },
  '& .acciones': { gridArea: 'acciones', display: 'flex', justifyContent: 'end' },
  [`@media (min-width: ${ANCHO_PAGINA}px)`]: {
    flex: '1 1 0',
    minHeight: 0,
    overflow: 'hidden auto',
    scrollPaddingTop: 36,
  },
  [`@container (max-width: ${ANCHO_TABLA}px)`]: {
    '& .cabeza': { display: 'none' },
    '& .fila': {
      gridTemplateColumns: '40px auto 1fr auto',
      gridTemplateAreas: '"foto texto texto acciones" "cantidad cantidad precio importe"',
      rowGap: 2,
      padding: '8px 4px 6px 10px',
    },
    '&.largas .fila': {
      gridTemplateAreas:
        '"foto texto texto acciones" "cantidad cantidad cantidad cantidad" "precio precio importe importe"',
    },
    '& .cabeza + .fila': { borderTop: 0 },
    '& .cantidad': { justifyContent: 'start', marginLeft: -6 },
    '& .precio': { textAlign: 'left', justifySelf: 'start' },
  },
}))

const Vacia = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  placeItems: 'center',
  alignContent: 'center',
  gap: 8,
  flex: '1 1 0',
  minHeight: 160,
  padding: 24,
  textAlign: 'center',
  borderRadius: 12,
  border: `2px dashed ${palette.marca.contorno}`,
  color: palette.text.secondary,
}))

const verNotas = () =>
  buscar('PreferenciasApp').verNotasInternas && tienePermiso('campo.articulos.notas_internas')

function abrirDetalle(linea: LineaAbierta) {
  const articulo = articuloDeLinea(linea)
  if (articulo) void abrirDetalleArticulo(articulo)
  else mostrarAviso('Artículo', 'No se pudo abrir el detalle de este artículo')
}

/** Whether there are other sizes or colours of it. */
function tieneVariantes(linea: LineaAbierta): boolean {
  const articulo = moduloEnUso('variantes') ? articuloDeLinea(linea) : undefined
  return articulo !== undefined && obtenerListaVariantes().deArticulo(articulo.idUuid).length > 0
}

interface PropsLista {
  lineas: LineasVenta
  piezas: PiezasVenta
}

interface PropsFila extends PropsLista {
  linea: LineaAbierta
  /** In whole cents, so that the lines together are the subtotal. */
  importe: number
  lugar: number
  arrastre: { desde?: number; hacia?: number }
  alArrastrar: (arrastre: { desde?: number; hacia?: number }) => void
}

const Fila = observer(({ lineas, piezas, linea, importe, lugar, arrastre, alArrastrar }: PropsFila) => {
  const { precioUnitario, etiquetaPromo, esDineroPersonal, notasInternas, sku } = linea
  const nombre = textoVisibleLinea(linea)
  const variante = detalleVariante(linea.tallaVariante, linea.colorVariante)
  // Its stock changes with each sale: only a shop of parts needs to know more of it here than stands on the line.
  const articulo = piezas.activas || piezas.conDepositos ? articuloDeLinea(linea) : undefined
  const foto = linea.imagenUrl || computed(() => imagenDe(linea)).get()
  const pagado = lineas.conIva(precioUnitario, linea)
  const datos = [
    sku.trim() && `SKU ${sku}`,
    pagado - precioUnitario > 0.009 && `${formatearDinero(pagado)} c/IVA`,
    esDineroPersonal && 'Personal',
  ]
    .filter(Boolean)
    .join(' · ')
  // Only the two rows that it concerns draw themselves anew when another line is chosen.
  const elegida = computed(() => lineas.elegida === linea).get()
  const marco = useRef<HTMLLIElement>(null)
  useEffect(() => {
    if (elegida) marco.current?.scrollIntoView({ block: 'nearest' })
  }, [elegida])

  // A swipe to the left deletes, as on any phone; it can be undone.
  const toque = useRef<number | undefined>(undefined)
  const deslizar = (x: number | undefined) => {
    const ancho = marco.current?.offsetWidth ?? 0
    const dx = x === undefined || toque.current === undefined ? 0 : Math.min(x - toque.current, 0)
    if (marco.current) marco.current.style.transform = dx < -12 ? `translateX(${dx}px)` : ''
    return dx < -ancho * 0.4
  }

  const soltar = (evento: DragEvent) => {
    evento.preventDefault()
    if (arrastre.desde !== undefined) lineas.mover(arrastre.desde, arrastre.hacia ?? lugar)
    alArrastrar({})
  }

  const cambiarVariante = () => void lineas.cambiarVariante(linea)
  const menu = [
    ...(computed(() => tieneVariantes(linea)).get()
      ? [{ icono: 'checkroom', etiqueta: 'Cambiar talla o color', alPresionar: cambiarVariante }]
      : []),
    {
      icono: 'edit_outlined',
      etiqueta: 'Editar nombre o descripción en este documento',
      alPresionar: () => editarTexto(lineas, linea),
    },
    {
      icono: 'sell_outlined',
      etiqueta: 'Editar costo unitario en este documento',
      alPresionar: () => editarPrecio(lineas, linea),
    },
    {
      icono: 'image_outlined',
      etiqueta: 'Elegir imagen para cotización / documento',
      alPresionar: () =>
        fotosDeLinea(linea).length > 0
          ? elegirImagen(lineas, linea)
          : mostrarAviso('Imagen', 'Este artículo no tiene fotos en el catálogo'),
    },
    {
      icono: esDineroPersonal ? 'account_balance_wallet' : 'account_balance_wallet_outlined',
      etiqueta: esDineroPersonal ? 'Quitar dinero personal' : 'Marcar dinero personal',
      alPresionar: () => lineas.cambiar(linea, { esDineroPersonal: !esDineroPersonal }),
    },
    { icono: 'arrow_upward', etiqueta: 'Subir', alPresionar: () => lineas.mover(lugar, lugar - 1) },
    { icono: 'arrow_downward', etiqueta: 'Bajar', alPresionar: () => lineas.mover(lugar, lugar + 2) },
    ...(linea.idArticulo === undefined
      ? []
      : [
          {
            icono: 'visibility_outlined',
            etiqueta: 'Ver detalle del artículo',
            alPresionar: () => abrirDetalle(linea),
          },
        ]),
  ]

  return (
    <li
      ref={marco}
      className={`fila${elegida ? ' elegida' : ''}${arrastre.hacia === lugar && arrastre.desde !== undefined ? ' destino' : ''}`}
      onPointerDown={evento => {
        lineas.elegir(linea.clave)
        if (evento.pointerType === 'touch') toque.current = evento.clientX
      }}
      onPointerMove={evento => {
        if (toque.current !== undefined) deslizar(evento.clientX)
      }}
      onPointerUp={evento => {
        if (toque.current !== undefined && deslizar(evento.clientX)) lineas.eliminar(linea)
        toque.current = undefined
        deslizar(undefined)
      }}
      onPointerCancel={() => {
        toque.current = undefined
        deslizar(undefined)
      }}
      onDragOver={evento => {
        if (arrastre.desde === undefined) return
        evento.preventDefault()
        const { top, height } = evento.currentTarget.getBoundingClientRect()
        alArrastrar({ ...arrastre, hacia: evento.clientY > top + height / 2 ? lugar + 1 : lugar })
      }}
      onDrop={soltar}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: for the mouse; the menu moves lines as well */}
      <span
        className="foto"
        draggable
        title="Arrastra para cambiar de lugar"
        onDragStart={() => alArrastrar({ desde: lugar })}
        onDragEnd={() => alArrastrar({})}
      >
        <MiniaturaArticulo url={foto} lado={40} />
      </span>
      <div className="texto">
        <button
          type="button"
          className="plano nombre"
          onClick={() => void editarTexto(lineas, linea)}
          {...marca('boton', nombre)}
        >
          {nombre}
        </button>
        <div className="detalle">
          {variante && (
            <>
              <button
                type="button"
                className="plano variante"
                title="Cambiar talla o color"
                onClick={cambiarVariante}
                {...marca('boton', `Talla o color de ${nombre}`)}
              >
                {variante}
              </button>
              {datos && ' · '}
            </>
          )}
          {datos}
          {etiquetaPromo && <span className="promo"> {etiquetaPromo}</span>}
          {articulo && piezas.activas && (
            <>
              {' '}
              <MarcaFit fit={piezas.busqueda.fit.de(articulo)} />
            </>
          )}
          {articulo && <DepositoPendiente articulo={articulo} piezas={piezas} />}
        </div>
        {notasInternas && verNotas() && <div className="detalle">{notasInternas}</div>}
      </div>
      <div className="cantidad">
        <BotonIcono
          icono="remove"
          etiqueta="Menos"
          tamano={20}
          alPresionar={() => lineas.decrementar(linea)}
        />
        <button
          type="button"
          className="plano cifra"
          title="Tocar para escribir la cantidad"
          aria-label={`Cantidad: ${cantidadPesada(linea.cantidad)}`}
          onClick={() => void editarCantidad(lineas, linea)}
          {...marca('boton', `Cantidad de ${nombre}`)}
        >
          {cantidadPesada(linea.cantidad)}
        </button>
        <BotonIcono icono="add" etiqueta="Más" tamano={20} alPresionar={() => lineas.incrementar(linea)} />
      </div>
      <button
        type="button"
        className="plano cifra precio"
        title="Precio en este documento"
        aria-label={`Precio: ${formatearDinero(precioVisto(linea, importe))}`}
        onClick={() => void editarPrecio(lineas, linea)}
        {...marca('boton', `Precio de ${nombre}`)}
      >
        {formatearDinero(precioVisto(linea, importe))}
      </button>
      <div className="importe">{formatearDinero(importe)}</div>
      <div className="acciones">
        <BotonIcono
          icono="delete_outline"
          etiqueta="Eliminar"
          tamano={20}
          alPresionar={() => lineas.eliminar(linea)}
        />
        <MenuMasOpciones opciones={menu} />
      </div>
    </li>
  )
})

function imagenDe(linea: LineaAbierta): string | undefined {
  const articulo = articuloDeLinea(linea)
  return articulo && imagenesArticulo(articulo)[0]
}

/** A figure that runs into the next reads as another one: each column is as wide as its longest. */
function anchosDeCifras(lineas: readonly LineaAbierta[], importes: readonly number[]) {
  const mayor = (texto: (linea: LineaAbierta, importe: number) => string) =>
    ANCHO_DIGITO *
    lineas.reduce((ancho, linea, i) => Math.max(ancho, anchoCifra(texto(linea, importes[i] ?? 0))), 0)
  // With the buttons beside it, and the air around each.
  const cantidad = Math.max(136, 108 + mayor(linea => cantidadPesada(linea.cantidad)))
  const precio = 16 + mayor((linea, importe) => formatearDinero(precioVisto(linea, importe)))
  const importe = 8 + mayor((_, importe) => formatearDinero(importe))
  return {
    largas: cantidad + precio + importe > ANCHO_CIFRAS,
    columnas: `${cantidad}px ${Math.max(104, precio)}px ${Math.max(116, importe)}px`,
  }
}

/** What is being sold, one line each; changed where it stands. */
export const ListaLineas = observer(({ lineas, piezas }: PropsLista) => {
  const [arrastre, setArrastre] = useState<{ desde?: number; hacia?: number }>({})
  if (lineas.todas.length === 0)
    return (
      <Vacia>
        <Icono nombre="barcode_reader" tamano={44} />
        <strong>Aún no agregas artículos</strong>
        <span>Escanea un código o escribe lo que buscas.</span>
      </Vacia>
    )
  const importes = importesDeLineas(lineas.todas)
  const { largas, columnas } = anchosDeCifras(lineas.todas, importes)
  return (
    <Tabla
      aria-label="Partidas"
      className={largas ? 'largas' : undefined}
      style={{ ['--cifras' as string]: columnas }}
    >
      <li className="cabeza" aria-hidden>
        <span />
        <span>DESCRIPCION</span>
        <span className="centro">CANT</span>
        <span className="numero">P.U</span>
        <span className="numero">SUBTOTAL</span>
        <span />
      </li>
      {lineas.todas.map((linea, lugar) => (
        <Fila
          key={linea.clave}
          lineas={lineas}
          piezas={piezas}
          linea={linea}
          importe={importes[lugar] ?? 0}
          lugar={lugar}
          arrastre={arrastre}
          alArrastrar={setArrastre}
        />
      ))}
    </Tabla>
  )
})
