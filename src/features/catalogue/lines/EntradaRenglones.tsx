import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type ReactNode, type RefObject, useLayoutEffect, useRef } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { RetratoArticulo } from '#business/article/RetratoArticulo'
import { seVeCosto, seVeProveedor } from '#business/article/visibilidad'
import { claveDePieza } from '#features/autoparts/nombreConClave'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { buscar } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { CampoBuscador } from '#ui/fields/CampoBuscador'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaVirtual } from '#ui/lists/ListaVirtual'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { ALTO_FILA_DEDO } from '#ui/lists/medidasLista'
import { conDedo } from '#ui/pantalla'
import { porTema } from '#ui/porTema'
import { AvisoSinTeclado } from '#ui/scanner/AvisoSinTeclado'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import type { Renglon } from './Renglon'
import type { Renglones } from './Renglones'

const Barra = styled('div')(
  porTema(({ palette }) => ({
    position: 'relative',
    zIndex: 3,
    display: 'flex',
    alignItems: 'center',
    flexShrink: 0,
    gap: 8,
    '& > search': { position: 'relative', flex: '1 1 0', minWidth: 0 },
    '& > .cantidad': { width: 96 },
    '& > .precio': { width: 136 },
    // Narrow fields: a note is wider than they are, and moves nothing.
    '& > span .nota': {
      position: 'absolute',
      right: 0,
      top: '100%',
      padding: '6px 10px',
      borderRadius: 8,
      background: palette.background.paper,
      boxShadow: '0 4px 14px #0000003d',
    },
    // There it is typed in its line.
    '@media (max-width: 767.95px)': {
      gap: 6,
      '& > .cantidad': { width: 84 },
      '& > .precio': { display: 'none' },
    },
    '& .hallados': {
      position: 'absolute',
      insetInline: 0,
      top: 'calc(100% + 4px)',
      padding: 6,
      border: `1px solid ${palette.marca.contorno}`,
      borderRadius: 14,
      background: palette.background.paper,
      boxShadow: '0 10px 28px #0000003d',
    },
    '& .hallados > p': { margin: '4px 8px 8px', fontSize: 13.5, color: palette.text.secondary },
    '& .nada': { display: 'flex', flexWrap: 'wrap', gap: 8, padding: 8 },
    '& .nada > span': { flexBasis: '100%' },
  })),
)

interface PropsEntrada<R extends Renglon> {
  de: Renglones<R>
  /** Of its keys in the guide. */
  titulo: string
  /** What the typed price is called, where there is one. */
  precio?: string
  refBuscador: RefObject<HTMLInputElement | null>
  /** Beside it, as the switch for VAT in the price. */
  children?: ReactNode
}

/** What the next line is: searched, scanned, or typed by its code, with the quantity and price that stand beside it. */
export const EntradaRenglones = observer(function Entrada<R extends Renglon>({
  de,
  titulo,
  precio,
  refBuscador,
  children,
}: PropsEntrada<R>) {
  const lista = useRef<ManejoLista>(null)
  const cantidad = useRef<HTMLInputElement>(null)
  const costo = useRef<HTMLInputElement>(null)
  const buscarOtro = () => refBuscador.current?.select()
  useLayoutEffect(() => {
    if (!de.seBusca) return
    const campo = refBuscador.current
    campo?.focus()
    // The field marks its text for whoever comes into it, a moment later: the next letter would take the place of this one.
    queueMicrotask(() => campo?.setSelectionRange(campo.value.length, campo.value.length))
    de.alBuscar()
  }, [de, de.seBusca, refBuscador])
  const escanear = async (codigo: string) => {
    // Whoever types the quantity first does so again for the next one.
    const antes = [cantidad.current, costo.current].includes(document.activeElement as HTMLInputElement)
    await de.escanear(codigo, { enfocar: !antes })
    if (antes) requestAnimationFrame(() => cantidad.current?.select())
  }
  useAtajos(10, [{ tecla: 'F3', etiqueta: 'Buscar artículo', accion: buscarOtro }], {
    titulo,
    alEscanear: escanear,
  })
  return (
    <Barra data-enter-propio>
      <search>
        <CampoBuscador
          valor={de.busqueda}
          alCambiar={de.escribirBusqueda}
          // What was only guessed is marked first: Enter once more takes it.
          alEnviar={() => de.enviar() ?? lista.current?.senalar()}
          pista="Buscar o escanear artículo"
          lista={lista}
          alEscanear={escanear}
          refCampo={refBuscador}
          autoFocus={!conDedo()}
          compacto
        />
        <AvisoSinTeclado />
      </search>
      {!de.sinCantidad && (
        <span className="cantidad">
          <CampoTexto
            compacto
            tipo="decimal"
            pista="Cantidad"
            inicio={<small>Cant.</small>}
            refCampo={cantidad}
            valor={de.cantidad}
            alCambiar={de.escribirProxima}
            alEnviar={() => (costo.current ?? refBuscador.current)?.select()}
          />
        </span>
      )}
      {precio && (
        <span className="precio">
          <CampoTexto
            compacto
            tipo="dinero"
            pista={precio}
            refCampo={costo}
            valor={de.precio}
            alCambiar={de.escribirPrecioProximo}
            alEnviar={async () => (await de.agregarConPrecio()) || buscarOtro()}
          />
        </span>
      )}
      {children}
      {de.buscado && <Hallados de={de} refLista={lista} />}
    </Barra>
  )
}) as <R extends Renglon>(props: PropsEntrada<R>) => ReactNode

/** What the search found, over the lines. */
const Hallados = observer(function Hallados<R extends Renglon>({
  de,
  refLista,
}: {
  de: Renglones<R>
  refLista: RefObject<ManejoLista | null>
}) {
  const { articulos, nota, seguro } = de.ofrecidos
  return (
    <div className="hallados">
      {nota && <p role="status">{nota}</p>}
      <ListaVirtual
        ref={refLista}
        etiqueta="Artículos"
        guiada={seguro}
        elementos={articulos}
        clave={({ idUuid }) => idUuid}
        nombre={({ nombre }) => nombre}
        alto={conDedo() ? ALTO_FILA_DEDO : 46}
        separacion={0}
        altoMaximo={340}
        reiniciarCon={de.buscado}
        alAbrir={de.elegir}
        dibujar={articulo => <Hallado articulo={articulo} de={de} />}
        vacio={null}
      />
      {!seguro && <Nada de={de} />}
    </div>
  )
}) as <R extends Renglon>(props: { de: Renglones<R>; refLista: RefObject<ManejoLista | null> }) => ReactNode

interface PropsHallado {
  articulo: Articulo
  de: { sinCostos: boolean; deHallado: (articulo: Articulo) => readonly string[] }
}

const Hallado = observer(({ articulo, de }: PropsHallado) => {
  const { nombre, sku, skuProveedor, stock, precioCompra } = articulo
  const datos = [
    claveDePieza(articulo),
    sku && `SKU ${sku}`,
    ...de.deHallado(articulo),
    !de.sinCostos && seVeCosto() && `Compra ${formatearDinero(precioCompra)} sin IVA`,
  ]
  // What a supplier's paper lists is told apart by it. On a phone the prices come first; an order has it among them.
  const delProveedor = !de.sinCostos && seVeProveedor() && skuProveedor.trim() && `Prov. ${skuProveedor}`
  return (
    <FilaLista
      inicio={<RetratoArticulo articulo={articulo} lado={34} />}
      titulo={nombre}
      datos={datos.includes(delProveedor) ? datos : [...datos, delProveedor]}
      cifra={formatearCantidad(stock)}
      estado="Stock"
    />
  )
})

/** For what isn't there, though something like it may be. */
const Nada = observer(function Nada<R extends Renglon>({ de }: { de: Renglones<R> }) {
  if (!buscar('ListaArticulos').cargada) return <div className="nada">Leyendo el catálogo…</div>
  const { buscado, ofrecidos, conTextos, conAltas } = de
  const hay = ofrecidos.articulos.length > 0
  if (hay && !conTextos && !conAltas) return null
  return (
    <div className="nada">
      {!hay && <span>{ofrecidos.fuera ?? `Sin coincidencias para «${buscado}»`}</span>}
      {conTextos && (
        <Boton
          variante="tonal"
          icono="notes"
          etiqueta="Agregar solo el texto"
          alPresionar={() => de.agregarTexto(buscado)}
        />
      )}
      {conAltas && (
        <Boton variante="tonal" icono="add" etiqueta="Crear artículo nuevo" alPresionar={de.crear} />
      )}
    </div>
  )
})
