/*
 * Shows the articles that run short in a dialog, grouped under their suppliers, and resolves to
 * the ones left ticked, or to undefined when it is dismissed. Ticks are kept as a set of article
 * UUIDs, while supplier names and row order are worked out once at opening. The headings depend on
 * that order, since each row only compares itself with the one above.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { codigoDeArticulo } from '#features/autoparts/nombreConClave'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Boton } from '#ui/fields/Boton'
import { Casilla } from '#ui/fields/Casilla'
import { ListaVirtual } from '#ui/lists/ListaVirtual'
import { contar } from '#ui/lists/NombreRegistros'
import { porTema } from '#ui/porTema'
import { formatearCantidad } from '#ui/text/formato'
import { proveedorUsual } from '../proveedorUsual'
import type { EntradaPedido } from './PedidoProveedor'
import { textoYaPedido } from './yaPedido'

interface PropsSelector {
  faltantes: readonly EntradaPedido[]
  cerrar: (elegidos?: readonly EntradaPedido[]) => void
}

/**
 * The height equals the `alto` given to the list, and long text is cut off instead of wrapping so
 * that a row keeps it. A row that also carries a heading is taller.
 */
const Fila = styled('div')({
  height: 56,
  padding: '0 16px',
  overflow: 'hidden',
  '& .texto, & .detalle': { whiteSpace: 'nowrap', overflow: 'hidden', textOverflow: 'ellipsis' },
})

const Cabeza = styled('h3')(
  porTema(({ palette }) => ({
    margin: 0,
    padding: '8px 16px 2px',
    fontSize: 14,
    color: palette.text.secondary,
  })),
)

/**
 * Serves both as the heading and as the value sinNadie compares with, so the two must share it.
 */
const SIN_PROVEEDOR = 'Sin proveedor'
const enEspanol = new Intl.Collator('es')
const claveDe = ({ articulo }: EntradaPedido) => articulo.idUuid

/** Observed also for its speed: what is on its way is summed up once then, not for each of thousands of articles. */
const SelectorFaltantes = observer(({ faltantes, cerrar }: PropsSelector) => {
  // Articles for which textoYaPedido has something to say start unticked, so that accepting the
  // list as it stands doesn't order them again.
  const [elegidos, setElegidos] = useState<ReadonlySet<string>>(
    () => new Set(faltantes.filter(({ articulo }) => !textoYaPedido(articulo)).map(claveDe)),
  )
  const todos = elegidos.size === faltantes.length
  const alternar = (clave: string) =>
    setElegidos(antes => {
      // A copy, because React skips the render when it gets the same set back.
      const ahora = new Set(antes)
      // `delete` answers false when the key wasn't there, and only then is it added: a ticked
      // article loses its tick, an unticked one gains it.
      if (!ahora.delete(clave)) ahora.add(clave)
      return ahora
    })
  // Read once, so that a supplier changed while the dialog is open can't make the headings
  // disagree with the sorted rows.
  const [proveedores] = useState(
    () =>
      new Map(faltantes.map(uno => [claveDe(uno), proveedorUsual(uno.articulo)?.nombre ?? SIN_PROVEEDOR])),
  )
  const proveedorDe = (uno: EntradaPedido) => proveedores.get(claveDe(uno)) ?? ''
  // 1 without a supplier, otherwise 0. In the sort below 1 - 0 is positive and puts such a row
  // last; equal values give 0 and leave it to the names.
  const sinNadie = (uno: EntradaPedido) => Number(proveedorDe(uno) === SIN_PROVEEDOR)
  // As the order lists them.
  const [ordenados] = useState(() =>
    [...faltantes].sort(
      (a, b) => sinNadie(a) - sinNadie(b) || enEspanol.compare(proveedorDe(a), proveedorDe(b)),
    ),
  )
  return (
    <MarcoDialogo
      titulo="Agregar faltantes"
      subtitulo={`${contar(faltantes.length, ['artículo agotado', 'artículos agotados'])} o bajo su stock mínimo`}
      icono="playlist_add_check"
      ancho={640}
      sinMargen
      cerrar={() => cerrar()}
      principal={{
        etiqueta: `Agregar ${elegidos.size}`,
        deshabilitada: elegidos.size === 0,
        // Filtering the sorted rows returns the choice in the order shown, not in the order of
        // ticking.
        alPresionar: () => cerrar(ordenados.filter(uno => elegidos.has(claveDe(uno)))),
      }}
    >
      <div style={{ padding: '0 12px' }}>
        <Boton
          variante="texto"
          etiqueta={todos ? 'Ninguno' : 'Todos'}
          alPresionar={() => setElegidos(new Set(todos ? [] : faltantes.map(claveDe)))}
        />
      </div>
      <ListaVirtual
        etiqueta="Faltantes"
        elementos={ordenados}
        clave={claveDe}
        nombre={({ articulo }) => articulo.nombre}
        alto={56}
        medir
        separacion={0}
        altoMaximo="min(480px, 55dvh)"
        dibujar={(uno, _, lugar) => {
          const proveedor = proveedorDe(uno)
          // The first row is tested before looking at the one above, which doesn't exist for it.
          // With suppliers Norte, Norte, Sur, the headings stand over rows 0 and 2.
          const otro = lugar === 0 || proveedorDe(ordenados[lugar - 1]!) !== proveedor
          const { nombre, stock, stockMinimo, skuProveedor } = uno.articulo
          // Texts that come out empty are filtered out before joining, so no separator is left
          // dangling.
          const datos = [
            `Stock ${formatearCantidad(stock)} / mín. ${formatearCantidad(stockMinimo)}`,
            `pedir ${formatearCantidad(uno.cantidad)}`,
            textoYaPedido(uno.articulo),
            skuProveedor || codigoDeArticulo(uno.articulo),
          ]
          return (
            <>
              {otro && <Cabeza>{proveedor}</Cabeza>}
              <Fila>
                <Casilla
                  etiqueta={nombre}
                  detalle={datos.filter(Boolean).join(' · ')}
                  valor={elegidos.has(claveDe(uno))}
                  alCambiar={() => alternar(claveDe(uno))}
                />
              </Fila>
            </>
          )
        }}
      />
    </MarcoDialogo>
  )
})

/** Which of the articles that run short shall go on the list. */
export const elegirFaltantes = (
  faltantes: readonly EntradaPedido[],
): Promise<readonly EntradaPedido[] | undefined> =>
  abrirDialogo(cerrar => <SelectorFaltantes faltantes={faltantes} cerrar={cerrar} />, 'elegir-faltantes')
