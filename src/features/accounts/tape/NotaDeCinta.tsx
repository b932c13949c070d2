/*
 * Shows one note of a tape as a section with its lines, its balance and a menu. The note and its
 * detail come together from the tape; as long as there is no detail, the heading and the balance
 * stand without lines. Looked at by itself, it also has the buttons that lead to its payment and
 * to the sale.
 */
import { observer } from 'mobx-react-lite'
import type { Cliente } from '#business/customer/Cliente'
import { notasParaLeer } from '#business/document/PieCotizacion'
import { llevaCuentas } from '#business/drawer/puedeCobrar'
import { mostrarDetalleDocumento } from '#features/sales/puertas'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { Boton } from '#ui/fields/Boton'
import { FilaLista } from '#ui/lists/FilaLista'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { Seccion } from '#ui/pages/Seccion'
import { fechaCorta, formatearDinero } from '#ui/text/formato'
import { type CintaCliente, etiquetaNota, lineasNota, type NotaLeida } from './CintaCliente'
import { menuDeGrupo } from './menuDeGrupo'

/**
 * Extends `NotaLeida` so that the page can spread an entry of `notasALaVista` straight into it.
 */
interface Props extends NotaLeida {
  cinta: CintaCliente
  cliente: Cliente
  /** It is looked at by itself; among others its menu has what can be done with it. */
  sola: boolean
}

/** A note with its articles and payments. It is paid on its own page. */
export const NotaDeCinta = observer(({ cinta, cliente, nota, detalle, sola }: Props) => {
  // Each entry is a pair of which only the second part, the text, is shown. Without a detail there
  // is nothing to split and the subtitle keeps the date and the description.
  const apuntes = notasParaLeer(detalle?.notas ?? '', { deVenta: true }).map(([, texto]) => texto)
  // The balance is read from the note and not added up from the lines, so it doesn't depend on the
  // detail. Lines below zero take the tone of success, and one without an amount is shown as zero.
  // The menu is found by `etiquetaNota`, the same label that the note's chip has.
  return (
    <Seccion
      titulo={`Venta #${nota.folio}`}
      icono="receipt_long_outlined"
      subtitulo={[fechaCorta(nota.fechaDocumento), nota.descripcion, ...apuntes].filter(Boolean).join(' · ')}
      accesorio={
        <MenuMasOpciones
          etiqueta={`Opciones de la venta ${nota.folio}`}
          opciones={menuDeGrupo(cinta, cliente, etiquetaNota(nota))}
        />
      }
    >
      <div>
        {(detalle ? lineasNota(detalle) : []).map(({ monto = 0, texto }, i) => (
          <FilaLista
            // biome-ignore lint/suspicious/noArrayIndexKey: two lines may say the same
            key={i}
            completa
            titulo={texto}
            cifra={formatearDinero(monto)}
            tono={monto < 0 ? 'exito' : 'normal'}
          />
        ))}
        <FilaLista completa titulo="Saldo" cifra={formatearDinero(nota.saldoPendiente)} />
      </div>
      {sola && (
        <div style={{ display: 'flex', gap: 8 }}>
          {llevaCuentas() && (
            <Boton etiqueta="Abonar" alPresionar={() => abrirRegistro('/abonos-venta', nota)} />
          )}
          <Boton
            variante="texto"
            etiqueta="Ver/Editar venta"
            alPresionar={() => mostrarDetalleDocumento(nota)}
          />
        </div>
      )}
    </Seccion>
  )
})
