/*
 * Draws the entry row of a supplier order and, while something is typed, the matching articles
 * under it. Search text, quantity and results are read from `pedido`, and typing goes back to it,
 * so the component itself keeps only two refs. Articles get in by three ways: opening a result,
 * scanning, or choosing among those that run short.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useRef } from 'react'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { ejecutarConProgreso } from '#ui/dialogs/dialogos'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoBuscador } from '#ui/fields/CampoBuscador'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { MiniaturaArticulo } from '#ui/images/MiniaturaArticulo'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaVirtual } from '#ui/lists/ListaVirtual'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { useCabenEtiquetas } from '#ui/pantalla'
import { formatearCantidad } from '#ui/text/formato'
import type { ControladorPedidoProveedor } from './ControladorPedidoProveedor'
import { elegirFaltantes } from './elegirFaltantes'

/**
 * `minWidth: 0` lets the search field shrink below its content's width, which leaves room for the
 * quantity and the button on a narrow screen.
 */
const Renglon = styled('div')({
  display: 'flex',
  alignItems: 'center',
  gap: 8,
  '& > search': { flex: '1 1 0', minWidth: 0 },
  '& > .cantidad': { width: 64 },
})

/** Puts articles on the list: by name or code, by scanner, or all that run short. */
export const AgregarAlPedido = observer(({ pedido }: { pedido: ControladorPedidoProveedor }) => {
  // Shared by the search field and the result list. The list is only mounted while there is search
  // text, so the handle may be empty.
  const manejo = useRef<ManejoLista>(null)
  const campo = useRef<HTMLInputElement>(null)
  const faltantes = async () => {
    const articulos = buscar('ListaArticulos')
    // The shortages are filtered out of this catalogue, so reading them before it has loaded would
    // miss articles. The progress dialog is skipped once it is there.
    if (!articulos.cargada) await ejecutarConProgreso('Leyendo el catálogo…', () => articulos.carga)
    // Read after the wait on purpose. Articles on an unticked line of the order are already left
    // out; one whose lines are all ticked may appear again.
    const lista = pedido.faltantes
    if (!lista.length) {
      // Tells two empty results apart: if some article has a minimum above 0 the message ends
      // there, otherwise it adds where a minimum is set.
      const conMinimo = articulos.todos.some(({ stockMinimo }) => stockMinimo > 0)
      const comoSeguir = conMinimo
        ? ''
        : '. Todavía ninguno tiene mínimo: se pone al editarlo, en «Más datos».'
      return mostrarAviso('Faltantes', `No hay artículos por debajo de su stock mínimo${comoSeguir}`)
    }
    const elegidos = await elegirFaltantes(lista)
    // Without a choice the order stays as it is. Otherwise all the chosen articles go in together,
    // with a single request for permission.
    if (elegidos) await pedido.agregarVarios(elegidos)
  }
  const conEtiqueta = useCabenEtiquetas()
  // Both forms of the button take this same object, so label, icon and action can't drift apart.
  const accion = { etiqueta: 'Faltantes', icono: 'playlist_add_check', alPresionar: faltantes }
  useAtajos(
    10,
    [
      { tecla: 'F3', accion: () => campo.current?.select(), etiqueta: 'Buscar artículo' },
      { tecla: 'F4', accion: faltantes, etiqueta: 'Faltantes' },
    ],
    { titulo: 'Pedido', alEscanear: pedido.escanear },
  )
  // A missing number or 0 reads "Sin proveedor"; a number that the list doesn't know gives
  // `undefined`.
  const proveedor = (numero = 0) =>
    numero ? buscar('ListaProveedores').porNumero(numero)?.nombre : 'Sin proveedor'
  return (
    <>
      <Renglon>
        <search>
          <CampoBuscador
            valor={pedido.busqueda}
            alCambiar={pedido.escribirBusqueda}
            pista="Buscar artículo por nombre o SKU"
            lista={manejo}
            refCampo={campo}
            autoFocus={conEtiqueta}
            compacto
          />
        </search>
        <div className="cantidad">
          <CampoTexto
            compacto
            tipo="decimal"
            pista="Cant."
            valor={pedido.cantidad}
            alCambiar={pedido.escribirCantidad}
          />
        </div>
        {conEtiqueta ? <Boton variante="tonal" {...accion} /> : <BotonIcono estilo="tonal" {...accion} />}
      </Renglon>
      {pedido.busqueda.trim() && (
        <ListaVirtual
          ref={manejo}
          etiqueta="Artículos"
          guiada
          elementos={pedido.resultados}
          clave={({ idUuid }) => idUuid}
          nombre={({ nombre }) => nombre}
          alto={46}
          separacion={2}
          altoMaximo={340}
          reiniciarCon={pedido.busqueda}
          alAbrir={pedido.agregar}
          dibujar={articulo => (
            <FilaLista
              inicio={<MiniaturaArticulo url={articulo.imagenUrl} lado={36} />}
              titulo={articulo.nombre}
              datos={[
                articulo.sku && `SKU ${articulo.sku}`,
                articulo.skuProveedor && `Prov. ${articulo.skuProveedor}`,
                `Stock ${formatearCantidad(articulo.stock)}`,
                proveedor(articulo.idProveedorPreferido),
              ]}
            />
          )}
          vacio={<p style={{ margin: 8 }}>Sin coincidencias</p>}
        />
      )}
    </>
  )
})
