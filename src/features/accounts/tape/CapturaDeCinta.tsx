/*
 * Draws the field at the foot of a customer's tape, in one of two forms. While the tape has a line
 * under correction, the field holds that line's text and `corregir` writes it; otherwise it takes
 * new lines, as amounts or, with the product switch on, as goods. CapturaRenglon reads the text
 * and calls back with a charge or an id, and the callbacks given here hand tape and customer to
 * the actions that write. Customer prices are read only for the product suggestions.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import type { Cliente } from '#business/customer/Cliente'
import { precioHoy } from '#business/price/precioHoy'
import { type PrecioDe, preciosDelCliente } from '#features/autoparts/preciosDelCliente'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { formatearDinero } from '#ui/text/formato'
import { useLeido } from '#ui/useLeido'
import { anotar, anotarArticulo, anotarEscaneado, corregir } from './accionesRenglon'
import { type Borrador, CapturaRenglon } from './CapturaRenglon'
import type { CintaCliente } from './CintaCliente'
import { hallarProducto, leerProducto, ProductosDeCinta } from './ProductosDeCinta'
import { ivaDe } from './RenglonCinta'

// It stays in view, however long the tape.
const Area = styled('div')(({ theme: { palette } }) => ({
  position: 'sticky',
  bottom: 0,
  zIndex: 1,
  display: 'grid',
  gridTemplateColumns: 'minmax(0, 1fr) auto',
  alignItems: 'start',
  gap: 8,
  padding: '10px 0',
  background: palette.background.default,
  '&.corrige': { gridTemplateColumns: 'auto minmax(0, 1fr) auto' },
  // Beside the field, below its label.
  '& > button': { marginTop: 20 },
  '& > .modo': { gridColumn: '1 / -1', display: 'flex', flexWrap: 'wrap', gap: 8 },
}))

/**
 * Takes the same arguments as `precioHoy` and keeps only what is paid.
 */
const deTodos: PrecioDe = (...de) => precioHoy(...de).pagado

/** What he pays for a product, once somebody looks for one; until that is known, everybody's price. */
function usePrecios({ idUuid }: Cliente, buscaProducto: boolean): PrecioDe {
  // With the switch off the reader answers undefined, so no customer prices are asked for until a
  // product is looked for.
  const suyos = useLeido(async () => (buscaProducto ? preciosDelCliente(idUuid) : undefined), {
    de: idUuid,
    segun: [buscaProducto],
    falta: ['Cinta', 'Se ven los precios de todos, no los suyos'],
  })
  return suyos ?? deTodos
}

interface Props {
  cinta: CintaCliente
  cliente: Cliente
  borrador: Borrador
}

export const CapturaDeCinta = observer(({ cinta, cliente, borrador }: Props) => {
  const { editado } = cinta
  const terminar = () => cinta.editar(undefined)
  // Kept here and not in the branch below, so the switch stands as it was left once a correction
  // ends. The hooks must all run before the early return.
  const [producto, setProducto] = useState(false)
  const precioDe = usePrecios(cliente, producto)
  const cancelar = 'Cancelar edición'
  // The line is left first, then the page.
  useAtajos(11, editado ? [{ tecla: 'Escape', accion: terminar, etiqueta: cancelar, alEscribir: true }] : [])
  // A correction gets neither `borrador` nor `alEscanear`: the new line half typed waits in the
  // caller's draft, and a scanned code is answered with an error. The key matters because
  // `inicial` only seeds the state; without it, going from one line straight to another would keep
  // the former text.
  if (editado)
    return (
      <Area className="corrige">
        <BotonIcono icono="close" etiqueta={cancelar} alPresionar={terminar} />
        <CapturaRenglon
          key={editado.id}
          etiqueta="Corregir renglón"
          pista="200 recarga"
          boton="Corregir"
          inicial={editado.captura}
          anotar={async cargo => {
            // With "-50 abono" the text returned here shows as the field's error, and nothing is
            // written. An amount of 0 never gets this far: CapturaRenglon stops it first.
            if (cargo.monto < 0) return 'Un cargo no puede volverse abono: captura el abono aparte'
            const hecho = await corregir(cinta, cliente, editado, cargo)
            if (hecho) terminar()
            return hecho
          }}
        />
      </Area>
    )
  // Gives undefined where the text finds no product, which CapturaRenglon reports as such. A
  // suggestion passes its own `cual`, so nothing is looked up and the `!` below holds; the text is
  // still read by `leerProducto`.
  const articulo = (texto: string, cual = hallarProducto(texto)) =>
    cual && ((id: string) => anotarArticulo(cinta, cliente, cual, leerProducto(texto), id))
  // Without the product switch `alEnviar` is undefined, and that is what makes the field read an
  // amount. The tax hint is for charges only: 200 shows 200 plus `ivaDe(200)`, while -50 shows no
  // such sum. Scanning works in both modes.
  return (
    <Area>
      <div className="modo">
        <FichaFiltro
          icono="inventory_2_outlined"
          etiqueta="Producto"
          activo={producto}
          alCambiar={setProducto}
        />
      </div>
      <CapturaRenglon
        borrador={borrador}
        etiqueta={`Nuevo renglón en «${cinta.destino}»`}
        pista={producto ? '6 nombre… o SKU' : '200 recarga · 6*300 · -50 abono'}
        ayuda={cinta.destinoConIva && !producto ? 'Se le suma el IVA' : undefined}
        detalle={monto =>
          cinta.destinoConIva && monto > 0 && `${formatearDinero(monto + ivaDe(monto))} con IVA`
        }
        boton="Anotar"
        anotar={(cargo, id) => anotar(cinta, cliente, cargo, id)}
        alEnviar={producto ? articulo : undefined}
        alEscanear={leido => anotarEscaneado(cinta, cliente, leido)}
        sugerencias={
          producto
            ? (texto, elegir) => (
                <ProductosDeCinta
                  texto={texto}
                  precioDe={precioDe}
                  alElegir={cual => elegir(articulo(texto, cual)!)}
                />
              )
            : undefined
        }
      />
    </Area>
  )
})
