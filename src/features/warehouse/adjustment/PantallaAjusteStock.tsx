/*
 * Lays out the page on which goods are taken out of the stock or put in with a reason.
 * `PaginaRenglones` carries the product lines and the save button, while direction, reason and
 * note stand in a section of their own. Everything entered goes to the controller, and being an
 * observer the page redraws when that changes. Below stands what has been adjusted since the page
 * was opened.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { apartadasDe, conApartadas } from '#business/goods/apartadas'
import { PaginaRenglones } from '#features/catalogue/puertas'
import { seLeOfrece } from '#nav/routes/lugares'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { Desplegable } from '#ui/fields/Desplegable'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { Campo } from '#ui/forms/Campo'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { Seccion } from '#ui/pages/Seccion'
import { formatearCantidad } from '#ui/text/formato'
import { motivosDe } from '../motivos'
import { ControladorAjusteStock } from './ControladorAjusteStock'

const Hechos = styled('ol')({
  display: 'grid',
  gap: 6,
  margin: 0,
  padding: 0,
  listStyle: 'none',
  fontVariantNumeric: 'tabular-nums',
})

/**
 * `as const` keeps the values as the two literals that `cambiarDireccion` accepts, not as plain
 * strings.
 */
const DIRECCIONES = [
  { valor: 'salida', etiqueta: 'Salida (baja)', icono: 'remove' },
  { valor: 'entrada', etiqueta: 'Entrada', icono: 'add' },
] as const

export default observer(function PantallaAjusteStock() {
  const { id: pedido } = useRuta().consulta
  // Direction, lines and the adjustments done live in the controller, so a redraw doesn't lose
  // them.
  const c = useControlador('ControladorAjusteStock', () => new ControladorAjusteStock())
  const { f, renglones, hechos } = c
  const { direccion } = f.datos
  // Runs again when the route names another product. `void` drops the promise, because an effect
  // may return nothing but a clean-up function.
  useEffect(() => void c.empezar(pedido), [c, pedido])
  return (
    <PaginaRenglones
      formulario={f}
      de={renglones}
      titulo="Ajuste de stock"
      icono="tune"
      etiqueta="Guardar ajuste"
      alGuardar={c.alGuardar}
      datos={(linea, articulo) => {
        // A line whose product isn't found shows no details, since neither SKU nor reserved goods
        // could be looked up.
        if (!articulo) return []
        const hay = renglones.stockDe(linea)
        // With 10 in stock and 3 going out the line reads 10 → 7. The result isn't held at zero:
        // taking 12 gives −2, which shows before saving that there aren't enough. The question
        // about it comes when the form is saved.
        const queda = hay + (direccion === 'salida' ? -linea.cantidad : linea.cantidad)
        // Asked for the variant of this line, so that what is reserved of another one isn't shown
        // here.
        const apartadas = apartadasDe(articulo.idUuid, { variante: linea.variante })
        return [articulo.sku, `Stock ${formatearCantidad(hay)} → ${conApartadas(queda, apartadas)}`]
      }}
      final={linea =>
        linea.articulo &&
        seLeOfrece('/almacen/kardex') && (
          <BotonIcono
            icono="swap_vert"
            etiqueta={`Ver kardex de ${renglones.nombreDe(linea)}`}
            tamano={20}
            alPresionar={() => abrirRegistro('/almacen/kardex', { idUuid: linea.articulo! })}
          />
        )
      }
    >
      <Seccion
        titulo="Entradas y salidas con motivo"
        icono="tune"
        subtitulo="Usa esto para merma, robo, desecho o correcciones. Queda en el kardex con tu usuario."
      >
        <SelectorSegmentos
          etiqueta="Entra o sale"
          valor={direccion}
          opciones={DIRECCIONES}
          alCambiar={c.cambiarDireccion}
        />
        <MarcoDeCampo de={f} campo="motivo">
          {campo => <Desplegable {...campo} etiqueta="Motivo" opciones={motivosDe(direccion)} />}
        </MarcoDeCampo>
        <Campo de={f} campo="nota" etiqueta="Nota (opcional)" maximo={200} />
      </Seccion>
      {hechos.length > 0 && (
        <Seccion titulo="Ajustes de esta sesión" icono="check_circle_outlined">
          <Hechos>
            {hechos.map(({ id, texto }) => (
              <li key={id}>{texto}</li>
            ))}
          </Hechos>
        </Seccion>
      )}
    </PaginaRenglones>
  )
})
