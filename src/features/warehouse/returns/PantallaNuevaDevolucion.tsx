import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { seVeCosto } from '#business/article/visibilidad'
import { textoSaldo } from '#business/supplier/saldoProveedor'
import { folioDeUuid } from '#data/database/ids'
import { SelectorProveedor } from '#features/suppliers/puertas'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { regresar } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisarHecho } from '#ui/dialogs/avisos'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { Interruptor } from '#ui/fields/Interruptor'
import { PasosCantidad } from '#ui/fields/PasosCantidad'
import { Campo } from '#ui/forms/Campo'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { useFormulario } from '#ui/forms/useFormulario'
import { FilaLista } from '#ui/lists/FilaLista'
import { contar } from '#ui/lists/NombreRegistros'
import { BarraGuardar } from '#ui/pages/BarraGuardar'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { articuloDe, ControladorNuevaDevolucion, type Renglon } from './ControladorNuevaDevolucion'
import { imprimirDevolucion } from './imprimirDevolucion'

const Pasos = styled('span')({ display: 'flex', alignItems: 'center' })
const Total = styled('p')({ margin: 0, textAlign: 'right', fontWeight: 700 })

const Linea = observer(({ linea, c }: { linea: Renglon; c: ControladorNuevaDevolucion }) => {
  const { cantidad, series } = linea
  const {
    nombre = 'Ya no está en el catálogo',
    sku = '',
    stock = 0,
    permiteDecimales,
  } = articuloDe(linea) ?? {}
  return (
    <FilaLista
      completa
      icono="inventory_2_outlined"
      titulo={nombre}
      datos={[
        sku,
        `Stock ${formatearCantidad(stock)}`,
        seVeCosto() && formatearDinero(c.costo(linea)),
        series.length > 0 && `Series: ${series.join(', ')}`,
      ]}
      estado={cantidad > stock && 'Más de lo que hay'}
      tono="error"
      final={
        <Pasos>
          <BotonIcono
            icono="pin_outlined"
            etiqueta={`Series de ${nombre}`}
            alPresionar={() => c.capturarSeries(linea)}
          />
          <PasosCantidad
            nombre={nombre}
            cantidad={cantidad}
            decimales={permiteDecimales}
            alCambiar={nueva => c.ponerCantidad(linea, nueva)}
          />
        </Pasos>
      }
    />
  )
})

/** Sends goods back: what, how many, why. */
export default observer(function PantallaNuevaDevolucion() {
  const c = useControlador('ControladorNuevaDevolucion', () => new ControladorNuevaDevolucion())
  const { f } = c
  const { datos } = f
  const { marco, guardar, salir } = useFormulario(f, {
    etiqueta: 'Guardar devolución',
    titulo: 'Nueva devolución',
    alGuardar: devolucion => {
      const numero = folioDeUuid(devolucion.idUuid)
      const deuda = devolucion.aplicadoDeuda > 0 ? '; se descontó de la deuda' : ''
      avisarHecho(`Devolución #${numero} guardada${deuda}.`)
      regresar(devolucion.idUuid, { rutaAlterna: '/almacen/devoluciones' })
      void imprimirDevolucion(devolucion)
    },
  })
  const agregar = () => c.buscarArticulo()
  useAtajos(10, [{ tecla: 'F3', etiqueta: 'Agregar artículo', accion: agregar }], {
    titulo: 'Devolución',
    alEscanear: c.escanear,
  })
  const proveedor = buscar('ListaProveedores').porUuid(datos.proveedor)
  const piezas = datos.lineas.reduce((suma, { cantidad }) => suma + cantidad, 0)
  const costo = datos.lineas.reduce((suma, linea) => suma + linea.cantidad * c.costo(linea), 0)
  return (
    <PaginaColumnas
      titulo="Nueva devolución"
      icono="assignment_return_outlined"
      marco={marco}
      peso1={2}
      peso2={3}
      columna1={
        <Seccion
          titulo="Devolver mercancía al proveedor"
          icono="local_shipping_outlined"
          subtitulo="Elige proveedor y artículos. Al guardar se resta el stock y se genera el comprobante."
        >
          <MarcoDeCampo de={f} campo="proveedor">
            {campo => <SelectorProveedor {...campo} />}
          </MarcoDeCampo>
          <Campo de={f} campo="motivo" etiqueta="Motivo (defecto, garantía, sobrante…)" maximo={200} />
          <Campo de={f} campo="referencia" etiqueta="Referencia / nota de crédito (opcional)" maximo={80} />
          {proveedor && seVeCosto() && (
            <Interruptor
              etiqueta="Descontar de lo que le debo"
              detalle={
                proveedor.deuda > 0
                  ? `Deuda actual ${formatearDinero(proveedor.deuda)}`
                  : textoSaldo(proveedor.deuda)
              }
              deshabilitado={proveedor.deuda <= 0}
              valor={datos.descontarDeuda}
              alCambiar={valor => f.cambiar('descontarDeuda', valor)}
            />
          )}
          <Interruptor
            etiqueta="Permitir dejar stock negativo"
            valor={datos.permitirNegativo}
            alCambiar={valor => f.cambiar('permitirNegativo', valor)}
          />
        </Seccion>
      }
      columna2={
        <MarcoDeCampo de={f} campo="lineas">
          {() => (
            <Seccion
              titulo="Artículos"
              icono="list_alt_outlined"
              accesorio={<Boton variante="tonal" icono="add" etiqueta="Agregar" alPresionar={agregar} />}
            >
              {datos.lineas.map(linea => (
                <Linea key={linea.articulo} linea={linea} c={c} />
              ))}
              {datos.lineas.length ? (
                <Total>
                  {contar(piezas, ['pieza', 'piezas'])}
                  {seVeCosto() && ` · ${formatearDinero(costo)}`}
                </Total>
              ) : (
                'Aún no agregas artículos'
              )}
            </Seccion>
          )}
        </MarcoDeCampo>
      }
      barra={<BarraGuardar guardar={guardar} salir={salir} etiqueta="Guardar devolución" />}
    />
  )
})
