/*
 * Registers an exchange or a return on one page, whose sections all read and write a single
 * EditorCambio. The ticket fills the list of pieces that can be taken back, a tap or typing fills
 * the side that comes in, and the replacement, if there is one, the side that goes out. From both
 * comes `diferencia`: above zero the customer pays, below zero he is owed, and only then is he
 * asked how he wants it. Saving goes through the form, which hands the stored exchange to
 * `alGuardar` for the notice, the way back and the refund to the card.
 */
import ButtonBase from '@mui/material/ButtonBase'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { compradorDe } from '#business/document/DocumentoVenta'
import { reglasRefaccionaria } from '#features/autoparts/reglasRefaccionaria'
import { vendeParaAutos } from '#features/autoparts/vendeParaAutos'
import { CampoCliente } from '#features/customers/puertas'
import { porDevolver } from '#features/sales/changes/puertas'
import { marca } from '#nav/keyboard/marcas'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { regresar } from '#nav/routes/navegador'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { CampoElegido } from '#ui/fields/CampoElegido'
import { Desplegable } from '#ui/fields/Desplegable'
import { Interruptor } from '#ui/fields/Interruptor'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { Campo } from '#ui/forms/Campo'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { useFormulario } from '#ui/forms/useFormulario'
import { FilaLista } from '#ui/lists/FilaLista'
import { BarraGuardar } from '#ui/pages/BarraGuardar'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { Icono } from '#ui/text/Icono'
import { avisarCambio } from './avisarCambio'
import { EditorCambio } from './EditorCambio'
import { LadoDelCambio, ladoEnfocado } from './LadoDelCambio'
import { type Cambio, nombreForma } from './ListaCambios'

type Props = { editor: EditorCambio }

/** Who owes whom how much, while it is typed. */
const Diferencia = observer(({ editor: { f, diferencia } }: Props) => {
  // Until what came back has a name there is nothing to settle, and a name of blanks counts as
  // none. After that the words carry the sign and the figure goes without it: -150 reads "A favor
  // del cliente" over 150, and 0 reads "Mano a mano".
  if (!f.datos.entra.nombre.trim()) return null
  return (
    <span style={{ display: 'grid', lineHeight: 1.2 }}>
      <small>
        {diferencia > 0 ? 'Paga el cliente' : diferencia < 0 ? 'A favor del cliente' : 'Mano a mano'}
      </small>
      {formatearDinero(Math.abs(diferencia))}
    </span>
  )
})

/** What he has of the ticket: a tap takes it back. */
const PiezasDelTicket = observer(({ editor }: Props) => (
  <div>
    {editor.venta && (
      <small>
        {editor.piezas.length > 0
          ? 'Artículos del ticket (toca para devolver):'
          : 'De este ticket ya no queda nada por devolver.'}
      </small>
    )}
    {editor.piezas.map(pieza => {
      // Compared by its place in the ticket, not by name or article, so of two lines with the same
      // part only the tapped one is marked.
      const elegida = pieza.de === editor.f.datos.entra.de
      return (
        <ButtonBase
          key={pieza.de}
          {...marca('tarjeta', `Devolver ${pieza.nombre}`, 'undo')}
          aria-pressed={elegida}
          onClick={() => editor.devolver(pieza)}
          sx={{ display: 'block', width: '100%', textAlign: 'start' }}
        >
          <FilaLista
            titulo={pieza.nombre}
            datos={[`${formatearCantidad(pieza.cantidad)} × ${formatearDinero(pieza.precio)}`]}
            estado={elegida && 'Devuelve'}
            tono={elegida ? 'exito' : 'normal'}
            elegida={elegida}
            final={<Icono nombre={elegida ? 'check' : 'undo'} tamano={20} />}
            completa
          />
        </ButtonBase>
      )
    })}
  </div>
))

/**
 * The sentence above the pieces depends on a ticket being there: without one nothing is said, and
 * with one an empty list means that all of it was returned already. Both ticket handlers are
 * passed on without their editor, so they must work when called as plain functions.
 */
const Ticket = observer(({ editor }: Props) => {
  const { f, venta } = editor
  return (
    <Seccion titulo="De qué venta" icono="receipt_long_outlined">
      <CampoElegido
        etiqueta="Ticket de origen"
        pista="Buscar por folio, cliente o monto"
        icono="search"
        valor={venta ? `${venta.folio} · ${formatearDinero(venta.total)}` : ''}
        alElegir={editor.elegirTicket}
        alQuitar={editor.quitarTicket}
      />
      <PiezasDelTicket editor={editor} />
      <MarcoDeCampo de={f} campo="cliente">
        {campo => (
          <CampoCliente
            {...campo}
            etiqueta={vendeParaAutos() ? 'Cliente / Taller' : 'Cliente'}
            sinRegistro={venta && compradorDe(venta)}
            opcional={campo.valor !== ''}
          />
        )}
      </MarcoDeCampo>
    </Seccion>
  )
})

/**
 * A shop that doesn't sell for cars sees the switch for electrical parts only if the mark is
 * already set, so that it can still be taken off; once off, the switch disappears there.
 */
const Entra = observer(({ editor }: Props) => {
  const { f } = editor
  // Decides only the sentence under the condition of the part. A damaged one stays out of stock
  // whatever it is; a good one stays out if it has a name but the editor says that it doesn't
  // enter stock. While the name is empty and the part is good, the text promises that it goes back
  // to inventory.
  const seQuedaFuera = f.datos.danada || (f.datos.entra.nombre.trim() !== '' && !editor.entraEnExistencia)
  return (
    <Seccion titulo="Pieza que devuelve el cliente" icono="undo">
      <LadoDelCambio
        editor={editor}
        lado="entra"
        etiqueta="Pieza devuelta"
        pista="Del ticket, o escríbela"
        requerido
      />
      <SelectorSegmentos
        etiqueta="Estado físico al recibirla"
        conRotulo
        valor={f.datos.danada ? 'danada' : 'buena'}
        opciones={[
          { valor: 'buena', etiqueta: 'Buen estado' },
          { valor: 'danada', etiqueta: 'Dañada / Garantía' },
        ]}
        alCambiar={estado => editor.marcarDanada(estado === 'danada')}
      />
      <small>{seQuedaFuera ? 'No suma existencia.' : 'Reingresa a inventario.'}</small>
      {(vendeParaAutos() || f.datos.electrica) && (
        <Interruptor
          etiqueta="Es parte eléctrica / sensor electrónico"
          detalle={reglasRefaccionaria().leyendaElectrica}
          valor={f.datos.electrica}
          alCambiar={electrica => f.cambiar('electrica', electrica)}
        />
      )}
    </Seccion>
  )
})

const Sale = observer(({ editor }: Props) => {
  // `reembolso` says how much can go back each way. If -500 is due and the card takes 300, then
  // 300 < 500 and the help tells how the refund is divided; if the card takes all 500, no help is
  // needed.
  const { f, diferencia, forma, reembolso, pagado } = editor
  const { sale, cliente, perdida } = f.datos
  // Which ways of giving the money back are offered. A card needs something paid by card, unless
  // it isn't known how the sale was paid; then it stays on offer. A balance in favour needs a
  // chosen customer to hold it. `mano_a_mano` is never offered, as the choice only appears when
  // money is owed.
  const sirve = {
    efectivo: true,
    tarjeta: !pagado || pagado.TARJETA > 0,
    transferencia: true,
    abono_cuenta_taller: cliente !== '',
    mano_a_mano: false,
  }
  // The order of the keys above is the order in the dropdown. The cast is needed because
  // `Object.keys` gives plain strings, so a new form of refund must be added to `sirve` by hand to
  // be offered.
  const formas = Object.keys(sirve) as Cambio['forma'][]
  return (
    <Seccion titulo="Pieza de reemplazo" icono="swap_horiz" subtitulo="Vacía, es solo una devolución.">
      <LadoDelCambio
        editor={editor}
        lado="sale"
        etiqueta="Pieza entregada"
        pista={vendeParaAutos() ? 'Nombre, SKU o # de parte' : 'Nombre, SKU o código'}
      />
      {!sale.nombre.trim() && (
        <Interruptor
          etiqueta="Sin reemplazo disponible: guardar en Ventas Perdidas"
          valor={perdida}
          alCambiar={valor => f.cambiar('perdida', valor)}
        />
      )}
      {diferencia < 0 && (
        <Desplegable
          etiqueta="Cómo liquidar saldo a favor"
          opciones={formas.filter(una => sirve[una]).map(una => ({ valor: una, etiqueta: nombreForma(una) }))}
          valor={forma}
          alCambiar={valor => f.cambiar('forma', valor)}
          ayuda={
            forma === 'tarjeta' && reembolso.TARJETA < -diferencia
              ? porDevolver(como => reembolso[como])
              : undefined
          }
        />
      )}
    </Seccion>
  )
})

/**
 * The vehicle is asked for under the same condition under which PantallaCambios shows its tab of
 * incompatibilities.
 */
const Motivo = observer(({ editor: { f } }: Props) => (
  <Seccion titulo="Por qué" icono="help_outline">
    <Campo de={f} campo="motivo" etiqueta="Motivo" requerido maximo={200} />
    {vendeParaAutos() && (
      <Campo
        de={f}
        campo="vehiculo"
        etiqueta="No le quedó a (opcional)"
        pista="Nissan Versa 2020 1.6L"
        ayuda="Queda anotado en Incompatibilidades."
        maximo={120}
      />
    )}
  </Seccion>
))

/** A customer brings a part back, for another one or for his money. */
export default observer(function PantallaCambio() {
  const { consulta } = useRuta()
  // The sale from the route only serves to make the editor; afterwards the id in its form counts,
  // and that is what the effect below reads.
  const editor = useControlador('EditorCambio', () => new EditorCambio(consulta.venta))
  const { marco, guardar, salir } = useFormulario(editor.f, {
    titulo: 'Cambio',
    etiqueta: 'Aplicar',
    alGuardar: async cambio => {
      // Awaited, so the page is still there while the notice is dealt with.
      await avisarCambio(cambio, editor.vuelto)
      // The exchange travels back as the result of the route: `registrar` in PantallaCambios waits
      // for it to show the new row.
      regresar(cambio, { rutaAlterna: '/cambios-devoluciones' })
      // Started last and not awaited, so leaving the page doesn't depend on the card. A failure in
      // it reaches neither this handler nor the form; the editor has to deal with it itself.
      void editor.reembolsarTarjeta(cambio)
    },
  })
  // The focus is read when a code is scanned, not when the page is drawn. With the cursor outside
  // both sides it is undefined, and the choice is left to the editor.
  useAtajos(10, [], { alEscanear: codigo => editor.escanear(codigo, ladoEnfocado()) })
  // Of the sale from which somebody came, or of what was half typed before a restart.
  const { venta } = editor.f.datos
  // Runs on opening and again whenever the id in the form changes. `void` drops the promise, since
  // React would take a returned value for the cleanup function.
  useEffect(() => void editor.leerTicket(venta), [editor, venta])
  return (
    <PaginaColumnas
      titulo="Registrar cambio o devolución"
      icono="swap_horiz_rounded"
      marco={marco}
      columna1={
        <>
          <Ticket editor={editor} />
          <Entra editor={editor} />
        </>
      }
      columna2={
        <>
          <Sale editor={editor} />
          <Motivo editor={editor} />
        </>
      }
      barra={
        <BarraGuardar
          guardar={guardar}
          salir={salir}
          etiqueta="Aplicar"
          icono="check"
          total={<Diferencia editor={editor} />}
        />
      }
    />
  )
})
