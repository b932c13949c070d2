/*
 * Shows two switches that decide what the till lets through, both kept in PreferenciasApp. A
 * switch hands its new value to its own handler, which waits for the preference to be written and
 * then says what now holds. The component is an observer, so the switch and the detail under it
 * follow the stored preference and not a copy of their own.
 */
import { observer } from 'mobx-react-lite'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { Interruptor } from '#ui/fields/Interruptor'
import { Ajuste } from '#ui/pages/Ajuste'
import { Seccion } from '#ui/pages/Seccion'
import { puedeEditarEmpresa } from '../company/formularioEmpresa'
import { NOMBRES_AJUSTES } from '../nombresAjustes'

/**
 * One title for the notices of both switches.
 */
const avisar = (mensaje: string) => mostrarAviso('Configuración de ventas', mensaje)

/** Whether the till sells what isn't there, and below the price. */
export const SeccionReglasVenta = observer(() => {
  const preferencias = buscar('PreferenciasApp')
  // Read while rendering, which is what makes the observer draw again when either one changes.
  const { permitirStockNegativo, permitirPrecioMenorCatalogo } = preferencias
  const puedeEditar = puedeEditarEmpresa()
  const cambiarStock = async (permitir: boolean) => {
    // Hands over the one field that changed, so the other preference isn't written back with the
    // value of an old render. If the write fails, the notice below is never reached.
    await preferencias.cambiar({ permitirStockNegativo: permitir })
    // Goes by the argument: permitirStockNegativo in this closure still holds what was there
    // before the switch moved.
    avisar(permitir ? 'Se permite vender sin existencia' : 'No se venderá sin existencia')
  }
  const cambiarPrecio = async (permitir: boolean) => {
    // The same order as for stock: first written, then told.
    await preferencias.cambiar({ permitirPrecioMenorCatalogo: permitir })
    avisar(
      permitir ? 'Se permite vender bajo el precio del producto' : 'No se venderá bajo el precio establecido',
    )
  }
  return (
    <Seccion
      titulo="Inventario y precios"
      icono="inventory_2_outlined"
      subtitulo="Reglas de existencia negativa y límites de precio en caja."
    >
      <Ajuste nombre="permitirStockNegativo">
        <Interruptor
          etiqueta={NOMBRES_AJUSTES.permitir_stock_negativo}
          valor={permitirStockNegativo}
          deshabilitado={!puedeEditar}
          alCambiar={cambiarStock}
          detalle={
            permitirStockNegativo
              ? 'Se puede cobrar aunque no haya piezas en inventario.'
              : 'No se agrega ni cobra lo que no hay en existencia. Vale para todos, en todas las cajas.'
          }
        />
      </Ajuste>
      <Ajuste nombre="permitirPrecioMenorCatalogo">
        <Interruptor
          etiqueta={NOMBRES_AJUSTES.permitir_precio_menor_catalogo}
          valor={permitirPrecioMenorCatalogo}
          deshabilitado={!puedeEditar}
          alCambiar={cambiarPrecio}
          detalle={
            permitirPrecioMenorCatalogo
              ? 'Se puede bajar el precio unitario por debajo del establecido en el catálogo. El mayoreo del artículo (por volumen) sí se aplica igual. Cada vendedor necesita la facultad «Precio bajo lista», en Usuarios; el dueño siempre puede.'
              : 'Solo el dueño puede bajar del precio establecido, en todas las cajas. El mayoreo del artículo (por volumen) sí se aplica.'
          }
        />
      </Ajuste>
    </Seccion>
  )
})
