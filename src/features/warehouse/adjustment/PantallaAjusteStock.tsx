import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Desplegable } from '#ui/fields/Desplegable'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { motivosDe } from '../motivos'
import { TarjetaArticuloElegido } from '../TarjetaArticuloElegido'
import { ControladorAjusteStock } from './ControladorAjusteStock'

const Botones = styled('div')({ display: 'flex', flexWrap: 'wrap', gap: 10 })
const Hechos = styled('ol')({
  display: 'grid',
  gap: 6,
  margin: 0,
  padding: 0,
  listStyle: 'none',
  fontVariantNumeric: 'tabular-nums',
})

const DIRECCIONES = [
  { valor: 'salida', etiqueta: 'Salida (baja)', icono: 'remove' },
  { valor: 'entrada', etiqueta: 'Entrada', icono: 'add' },
] as const

export default observer(function PantallaAjusteStock() {
  const { id } = useRuta().consulta
  const c = useControlador('ControladorAjusteStock', () => new ControladorAjusteStock(id))
  const { articulo, direccion, hechos } = c
  const verKardex = () => abrirRuta('/almacen/kardex', { consulta: { id: articulo!.idUuid } })
  useAtajos(
    10,
    [
      { tecla: 'F2', etiqueta: 'Guardar ajuste', accion: c.guardar },
      { tecla: 'F3', etiqueta: 'Elegir artículo', accion: c.buscarArticulo },
    ],
    { titulo: 'Ajuste de stock', alEscanear: c.escanear },
  )
  return (
    <PaginaColumnas
      titulo="Ajuste de stock"
      icono="tune"
      introduccion="Usa esto para merma, robo, desecho o correcciones. Queda en el kardex con tu usuario."
      peso1={3}
      peso2={2}
      columna1={
        <Seccion titulo="Entradas y salidas con motivo" icono="tune">
          <TarjetaArticuloElegido articulo={articulo} alElegir={c.buscarArticulo} />
          <SelectorSegmentos
            etiqueta="Entra o sale"
            valor={direccion}
            opciones={DIRECCIONES}
            alCambiar={c.cambiarDireccion}
          />
          <CampoTexto
            tipo={articulo?.permiteDecimales ? 'decimal' : 'entero'}
            etiqueta="Cantidad"
            valor={c.cantidad}
            alCambiar={texto => {
              c.cantidad = texto
            }}
            alEnviar={c.guardar}
          />
          <Desplegable
            etiqueta="Motivo"
            valor={c.motivo}
            opciones={motivosDe(direccion)}
            alCambiar={motivo => {
              c.motivo = motivo
            }}
          />
          <CampoTexto
            etiqueta="Nota (opcional)"
            maximo={200}
            valor={c.nota}
            alCambiar={texto => {
              c.nota = texto
            }}
            alEnviar={c.guardar}
          />
          <Botones>
            <Boton
              variante="relleno"
              icono="save_rounded"
              etiqueta="Guardar ajuste"
              deshabilitado={c.guardando}
              alPresionar={c.guardar}
            />
            <Boton
              variante="tonal"
              icono="swap_vert"
              etiqueta="Ver kardex"
              deshabilitado={!articulo}
              alPresionar={verKardex}
            />
          </Botones>
        </Seccion>
      }
      columna2={
        hechos.length > 0 && (
          <Seccion titulo="Ajustes de esta sesión" icono="check_circle_outlined">
            <Hechos>
              {hechos.map(({ id, texto }) => (
                <li key={id}>{texto}</li>
              ))}
            </Hechos>
          </Seccion>
        )
      }
    />
  )
})
