/*
 * Shows the form for a new order and keeps its price and deposit in step with the part, the
 * customer and the quantity. The form f holds the values, and usePrecio supplies the handlers that
 * the fields call. Picking a part or a customer looks up a price, and each price set this way goes
 * through fijar, which works out the deposit again. PrecioAcordado remembers what was proposed, so
 * that a price somebody typed can be told from one filled in here.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { preciosDelCliente } from '#features/autoparts/preciosDelCliente'
import { reglasRefaccionaria } from '#features/autoparts/reglasRefaccionaria'
import { CampoPieza, PrecioAcordado } from '#features/catalogue/puertas'
import { CampoCliente } from '#features/customers/puertas'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { Par, ParConCantidad } from '#ui/fields/Par'
import { Campo } from '#ui/forms/Campo'
import { Campos } from '#ui/forms/Campos'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { PaginaFormulario } from '#ui/pages/PaginaFormulario'
import { Seccion } from '#ui/pages/Seccion'
import { leerDinero } from '#ui/text/formato'
import { encargos } from './ListaEncargos'
import { anticipoSugerido, nuevoEncargo, ponerCliente } from './nuevoEncargo'

type NuevoEncargo = ReturnType<typeof nuevoEncargo>

/** What this customer pays for the part, until somebody types another price; the deposit follows it. */
function usePrecio(f: NuevoEncargo) {
  // Made once and kept between renders. A new one each time would have forgotten which price was
  // proposed and which was typed.
  const [acordado] = useState(() => new PrecioAcordado())
  // The field is written first, so the total is made from the new value. Quantity 2 at 400 gives
  // 800, and the deposit is suggested from that. A quantity that can't be read counts as 1 and a
  // price as 0; a total of 0 empties the deposit. Whatever deposit stood there is replaced.
  const fijar = (campo: 'cantidad' | 'precio', texto: string) => {
    f.cambiar(campo, texto)
    const total = (leerDinero(f.datos.cantidad) ?? 1) * (leerDinero(f.datos.precio) ?? 0)
    f.cambiar('anticipo', total > 0 ? anticipoSugerido(total).toFixed(2) : '')
  }
  // The agreed price is checked after the await, so one typed while the lookup was under way
  // counts too. With dePaso a price settled for this article stays: 400 typed for a part is still
  // there when the same part is named again. Without dePaso the customer's price is put in
  // regardless.
  const ponerPrecio = async (articulo: Articulo, dePaso = false) => {
    const precioDe = await preciosDelCliente(f.datos.cliente)
    if (dePaso && acordado.dicho(articulo.idUuid, f.datos.precio)) return
    fijar('precio', acordado.proponer(precioDe(articulo).toFixed(2)))
  }
  // dejar needs the article and price as they were, so it comes before the changes. Typed text no
  // longer stands for a catalogue article, hence the empty articulo until one is picked.
  const escribirPieza = (texto: string) => {
    acordado.dejar(f.datos.articulo, f.datos.precio)
    f.cambiar('pieza', texto)
    f.cambiar('articulo', '')
  }
  // The customer is set first because ponerPrecio reads him from the form to find his prices. A
  // part that isn't in the catalogue has no price to look up and keeps the one it has.
  const elegirCliente = (uuid: string) => {
    ponerCliente(f, uuid)
    const articulo = buscar('ListaArticulos').porUuid(f.datos.articulo)
    // What somebody typed was agreed.
    if (articulo && !acordado.dicho(articulo.idUuid, f.datos.precio)) void ponerPrecio(articulo)
  }
  return { fijar, ponerPrecio, escribirPieza, elegirCliente }
}

/** A part that the shop hasn't got: for whom, which, for how much, and what he pays now. */
export default observer(function PantallaEncargo() {
  const f = useControlador('NuevoEncargo', nuevoEncargo)
  const { fijar, ponerPrecio, escribirPieza, elegirCliente } = usePrecio(f)
  return (
    <PaginaFormulario
      de={f}
      titulo="Nuevo encargo sobre pedido"
      icono="add_shopping_cart_rounded"
      etiqueta="Guardar encargo"
      rutaAlterna="/encargos-mostrador"
      alGuardar={({ anticipo }) =>
        encargos.avisarGuardado(anticipo > 0 ? 'Encargo registrado con su anticipo.' : 'Encargo registrado.')
      }
      columna1={
        <>
          <Seccion titulo="Para quién" icono="person_outlined">
            <MarcoDeCampo de={f} campo="cliente">
              {campo => (
                <CampoCliente {...campo} etiqueta="Cliente / Taller" requerido alCambiar={elegirCliente} />
              )}
            </MarcoDeCampo>
            <Campos de={f} nombres={['telefono']} />
          </Seccion>
          <QuePieza f={f} alEscribir={escribirPieza} alElegir={ponerPrecio} />
        </>
      }
      columna2={
        <Seccion titulo="Cuánto" icono="payments_outlined">
          <ParConCantidad>
            <Campo
              de={f}
              campo="cantidad"
              etiqueta="Cantidad"
              tipo="decimal"
              requerido
              alCambiar={texto => fijar('cantidad', texto)}
            />
            <Campo
              de={f}
              campo="precio"
              etiqueta="Precio unit."
              tipo="dinero"
              requerido
              alCambiar={texto => fijar('precio', texto)}
            />
          </ParConCantidad>
          <Campo
            de={f}
            campo="anticipo"
            etiqueta={`Anticipo (mín. ${reglasRefaccionaria().anticipoEncargo}%)`}
            tipo="dinero"
          />
        </Seccion>
      }
    />
  )
})

interface PropsPieza {
  f: NuevoEncargo
  alEscribir: (texto: string) => void
  alElegir: (articulo: Articulo, dePaso?: boolean) => unknown
}

const QuePieza = observer(({ f, alEscribir, alElegir }: PropsPieza) => {
  // The second argument isn't needed here; dePaso comes third and is passed on to the price. Name
  // and article are in the form before the price is looked up, so a change of customer meanwhile
  // finds the new article.
  const elegirPieza = (articulo: Articulo, _?: unknown, dePaso?: boolean) => {
    f.cambiar('pieza', articulo.nombre)
    f.cambiar('articulo', articulo.idUuid)
    return alElegir(articulo, dePaso)
  }
  return (
    <Seccion titulo="Qué pieza" icono="settings_outlined">
      <MarcoDeCampo de={f} campo="pieza">
        {campo => (
          <CampoPieza
            {...campo}
            etiqueta="Descripción de la refacción"
            requerido
            valor={f.datos.pieza}
            elegida={Boolean(f.datos.articulo)}
            alEscribir={alEscribir}
            alElegir={elegirPieza}
          />
        )}
      </MarcoDeCampo>
      <Par>
        <Campos de={f} nombres={['numeroParte', 'mayorista']} />
      </Par>
      <Par>
        <Campos de={f} nombres={['vehiculo', 'vin']} />
      </Par>
    </Seccion>
  )
})
