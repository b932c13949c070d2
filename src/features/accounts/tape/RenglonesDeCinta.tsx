/*
 * Draws one subgroup of a customer's tape as a section with its totals, its lines and, where
 * allowed, the switch for VAT. The section picks the lines in sight and gives each to a row, which
 * works out from the line's lock, note, product and payment what the user may do with it. Taps,
 * menu entries and swipes lead to the imported actions, which ask the questions and do the
 * writing. Section and rows are observers, so a change in the observable state they read draws
 * them again.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import type { Cliente } from '#business/customer/Cliente'
import { textoMetodoPago } from '#business/document/AbonoVenta'
import { llevaCuentas } from '#business/drawer/puedeCobrar'
import { tieneDatosSat } from '#business/supplier/datosSat'
import {
  editarClavesConcepto,
  obtenerListaConceptos,
  quitarClavesConcepto,
  seFactura,
} from '#features/invoicing/puertas'
import { complementoTimbrado } from '#features/sales/changes/puertas'
import { mostrarDetalleDocumento } from '#features/sales/puertas'
import { editarDatosSat } from '#features/suppliers/review/puertas'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { Interruptor } from '#ui/fields/Interruptor'
import { FilaDeslizable } from '#ui/lists/FilaDeslizable'
import { FilaLista } from '#ui/lists/FilaLista'
import type { Acciones } from '#ui/pages/accionesEncabezado'
import { Seccion } from '#ui/pages/Seccion'
import { fechaCorta, formatearCantidad, formatearDinero } from '#ui/text/formato'
import { useReordenar } from '#ui/useReordenar'
import type { AgendaCargos } from '../charges/AgendaCargos'
import { comprobanteDeCinta } from '../pagarCinta'
import { useUltimos } from '../useUltimos'
import { desligar, ligar, permisoSinDinero, quitar } from './accionesRenglon'
import { articuloDe } from './articuloDeRenglon'
import { CargosDeSubgrupo } from './CargosDeCinta'
import {
  type CintaCliente,
  etiquetaIva,
  importeVisible,
  textoDeAntes,
  textoRenglon,
  tituloRenglon,
} from './CintaCliente'
import { Final, TodoPagado } from './ComoVaLaCuenta'
import { candadoDe, textoCandado } from './candado'
import { abrirCandado, opcionesCandado, opcionesComplemento } from './dialogoFacturaCinta'
import { conceptoFactura, esFacturable } from './facturarCinta'
import { abonoDeRenglon, diaDe, notaDe, type RenglonCinta, SALDO_ANTERIOR } from './RenglonCinta'
import { cambiarIva, moverRenglon, type Subgrupo } from './subgrupos'

/** What was typed, or found as a product. Money that came in is taken back instead, and a note has its own page. */
const esCargo = ({ monto, deNota }: RenglonCinta) => monto > 0 && !deNota

/** A tap puts it right, or tells why that can't be; what came from a note is read there. */
function alTocar(cinta: CintaCliente, renglon: RenglonCinta): unknown {
  // Order matters here. The lock comes first, then the note, and both open for a user who may not
  // keep accounts, since that question is asked only before editing.
  const candado = candadoDe(renglon)
  if (candado) return abrirCandado(candado)
  const nota = notaDe(renglon)
  if (nota) return mostrarDetalleDocumento(nota)
  if (!llevaCuentas()) return undefined
  if (esCargo(renglon)) return cinta.editar(renglon)
  // What gets here is an amount of zero or less, or a line with `deNota` whose note wasn't found.
  // A payment of -200 outside `enSaldo` brings the notice; the others ignore the tap.
  return renglon.monto < 0 && !renglon.enSaldo
    ? mostrarAviso('Cinta', 'Un abono no se corrige: quítalo y captúralo otra vez.')
    : undefined
}

interface PropsRenglon {
  cliente: Cliente
  renglon: RenglonCinta
  /**
   * True for the line whose id is that of `cinta.editado`.
   */
  elegida: boolean
  alEditar: () => void
}

/** With which keys a charge is invoiced: its product's, or those of what it is called. */
function clavesSat(renglon: RenglonCinta): { texto: string; acciones: Acciones } | undefined {
  // Undefined leaves the row without SAT text and without these menu entries, which is why the row
  // reads the result with `claves?.`.
  if (!seFactura() || !esFacturable(renglon)) return undefined
  const suyo = articuloDe(renglon)
  // A line tied to a product shows the product's own keys, and the entry edits the product, not
  // the line. So the text is there for everybody, but the entry only for those who may edit
  // articles.
  if (suyo) {
    const tiene = tieneDatosSat(suyo)
    const asignar = {
      icono: 'qr_code_2',
      etiqueta: tiene ? 'Cambiar claves SAT' : 'Asignar claves SAT',
      alPresionar: () => editarDatosSat(suyo, {}),
    }
    return {
      texto: tiene ? `SAT ${suyo.claveProdServ}` : 'Producto sin claves SAT',
      acciones: [puedeEditarArticulos() && asignar],
    }
  }
  const concepto = conceptoFactura(renglon)
  // Keys are found by the text of the concept, not by the line's id. Lines that give the same
  // concept therefore share them, and changing or removing them from one row counts for the others
  // too.
  const claves = obtenerListaConceptos().conTexto(concepto)
  return {
    texto: claves ? `SAT ${claves.claveProdServ} · ${claves.claveUnidad}` : '',
    acciones: [
      {
        icono: 'qr_code_2',
        etiqueta: claves ? 'Cambiar claves SAT' : 'Asignar claves SAT',
        alPresionar: () => editarClavesConcepto(concepto),
      },
      claves && {
        icono: 'backspace_outlined',
        etiqueta: 'Quitar claves SAT',
        alPresionar: () => quitarClavesConcepto(concepto),
      },
    ],
  }
}

const Renglon = observer(({ cliente, renglon, elegida, alEditar }: PropsRenglon) => {
  const { monto, metodoPago, cargoAuto, guardado, enSaldo, articulo } = renglon
  const suyo = articuloDe(renglon)
  const candado = candadoDe(renglon)
  const puede = llevaCuentas()
  // Only a line with `paga` is looked up among the payments of the sales list, under its own id.
  // When none is found, `timbrado` is false and the entries for the complement are left out.
  const cobrado = renglon.paga ? buscar('ListaVentas').abono(renglon.id) : undefined
  const timbrado = cobrado !== undefined && complementoTimbrado(cobrado.abono)
  // Kept apart from the other entries because a user who may not keep accounts still gets them. A
  // line without `metodoPago`, such as a charge or a discount without money, has no receipt.
  const comprobantes: Acciones = metodoPago
    ? [
        {
          icono: 'receipt_long_outlined',
          etiqueta: 'Comprobante',
          alPresionar: () => comprobanteDeCinta(cliente, abonoDeRenglon(renglon)),
        },
        {
          icono: 'share_outlined',
          etiqueta: 'Compartir comprobante',
          alPresionar: () => comprobanteDeCinta(cliente, abonoDeRenglon(renglon), 'compartir'),
        },
      ]
    : []
  const claves = clavesSat(renglon)
  const nota = notaDe(renglon)
  // Entries that don't apply stay in the list as false or undefined, which `Acciones` accepts.
  // "Quitar" is missing once the complement of a payment is stamped.
  const propias: Acciones = [
    nota && {
      icono: 'receipt_outlined',
      etiqueta: 'Ver venta',
      alPresionar: () => mostrarDetalleDocumento(nota),
    },
    esCargo(renglon) && { icono: 'edit_outlined', etiqueta: 'Corregir', alPresionar: alEditar },
    esCargo(renglon) && {
      icono: 'inventory_2_outlined',
      etiqueta: articulo ? 'Cambiar producto' : 'Ligar producto',
      alPresionar: () => ligar(cliente, renglon),
    },
    articulo && {
      icono: 'link_off',
      etiqueta: articulo.descontado ? 'Desligar producto y regresar inventario' : 'Desligar producto',
      alPresionar: () => desligar(renglon),
    },
    ...(claves?.acciones ?? []),
    ...comprobantes,
    ...(cobrado ? opcionesComplemento(renglon, cobrado.abono) : []),
    !timbrado && {
      icono: 'delete_outline',
      etiqueta: 'Quitar',
      destructiva: true,
      alPresionar: () => quitar(cliente, renglon),
    },
  ]
  // The lock wins over the permission: a locked line offers the options of its lock, whoever
  // looks. Without a lock, those who keep accounts get all its entries and the rest only the
  // receipts.
  const opciones = candado ? opcionesCandado(candado) : puede ? propias : comprobantes
  // Built once, as it is drawn either bare or inside the swipe. `articulo!` relies on `articuloDe`
  // giving a product only for a line that has `articulo`; 3 pieces taken from stock read "−3 en
  // inventario". A line with `enSaldo` gets no menu.
  const fila = (
    <FilaLista
      completa
      elegida={elegida}
      titulo={tituloRenglon(renglon)}
      datos={[
        fechaCorta(diaDe(renglon)),
        cargoAuto && 'Cargo automático',
        metodoPago && `Pagó con ${textoMetodoPago(abonoDeRenglon(renglon)).toLowerCase()}`,
        suyo &&
          `${suyo.nombre}: ${articulo!.descontado ? `−${formatearCantidad(articulo!.piezas)} en inventario` : 'sin descontar inventario'}`,
        claves?.texto,
        guardado && 'Pagado y archivado',
        timbrado && 'CFDI P timbrado',
        candado && textoCandado(candado),
      ]}
      cifra={formatearDinero(importeVisible(renglon))}
      tono={monto < 0 ? 'exito' : 'normal'}
      final={
        !enSaldo && (
          <span data-quieto>
            <MenuMasOpciones etiqueta={`Más de ${textoRenglon(renglon)}`} opciones={opciones} />
          </span>
        )
      }
    />
  )
  const borrar = { icono: 'delete_outline', color: '#C62828', alDeslizar: () => quitar(cliente, renglon) }
  // The swipe deletes through the same `quitar` as the menu, with its questions. It is held back
  // in the cases where the row's own entries offer no "Quitar" either, so both ways must change
  // together.
  return enSaldo || candado || timbrado || !puede ? (
    fila
  ) : (
    <FilaDeslizable izquierda={borrar}>{fila}</FilaDeslizable>
  )
})

async function alternarIva(cliente: Cliente, subgrupo: Subgrupo, con: boolean): Promise<void> {
  const { nombre, iva, renglones } = subgrupo
  // One locked line refuses the change for the whole subgroup, because the VAT is switched for all
  // of it at once.
  if (renglones.some(candadoDe))
    return mostrarAviso('Cinta', 'El subgrupo tiene renglones facturados; el IVA no se puede cambiar')
  // Adding VAT, or taking it off where it comes to 0, doesn't lower the debt, so a fixed text
  // takes the place of the permission. Taking 32 of VAT off asks for consent to forgive 32, and a
  // refusal writes nothing.
  const permiso = con || !iva ? 'sube' : await permisoSinDinero(cliente, iva)
  if (permiso) await cambiarIva(cliente, nombre, con, permiso)
}

/**
 * `data-lugar` is set only where lines can change places, so elsewhere their text can still be
 * selected.
 */
const Lista = styled('ol')(({ theme: { palette } }) => ({
  margin: 0,
  padding: 0,
  listStyle: 'none',
  // Above the field, and below the total.
  '& li': { position: 'relative', scrollMargin: '60px 0 190px' },
  '& li + li': { borderTop: `1px solid ${palette.divider}` },
  '& li[data-lugar]': { userSelect: 'none' },
  // What lies under it is where it goes.
  '& li[data-en-mano]': { zIndex: 2, opacity: 0.9, pointerEvents: 'none' },
  '& li[data-destino]': { boxShadow: `inset 0 2px 0 ${palette.marca.acento}` },
}))

interface Props {
  cinta: CintaCliente
  cliente: Cliente
  subgrupo: Subgrupo
  /**
   * Read only with `solo`, for the charges shown above the lines.
   */
  agenda: AgendaCargos
  /** It is looked at by itself: its lines change places, and its VAT can be switched. */
  solo: boolean
  menu: ReactNode
}

export const RenglonesDeCinta = observer((props: Props) => {
  const { cinta, cliente, subgrupo, agenda, solo, menu } = props
  const { nombre, renglones, total, deAntes, iva, conIva } = subgrupo
  // Only part of a long list may be drawn; `antes` is how many lines stand before the first one in
  // sight.
  const { vistos, antes, masAntiguos } = useUltimos(renglones, 'al final')
  // The old balance can't be reordered, nor can a subgroup seen among others. The VAT switch hangs
  // on the same condition.
  const seOrdena = solo && llevaCuentas() && nombre !== SALDO_ANTERIOR
  const reordenar = useReordenar<HTMLOListElement>(
    (desde, hasta) => void moverRenglon(cliente, renglones, antes + desde, antes + hasta),
  )
  return (
    <Seccion
      titulo={nombre}
      icono="folder_outlined"
      subtitulo={
        conIva
          ? `Subtotal ${formatearDinero(total - iva)} · ${etiquetaIva(subgrupo)}: ${formatearDinero(iva)} · Total ${formatearDinero(total)}`
          : `Subtotal ${formatearDinero(total)}`
      }
      accesorio={menu}
    >
      {solo && <CargosDeSubgrupo uuid={cliente.idUuid} grupo={nombre} agenda={agenda} />}
      {renglones.length === 0 &&
        (subgrupo.todos.length ? (
          <TodoPagado cinta={cinta} />
        ) : (
          <span>Escribe abajo un renglón, como «200 recarga»</span>
        ))}
      {deAntes !== 0 && (
        <FilaLista
          completa
          titulo={textoDeAntes(subgrupo)}
          cifra={formatearDinero(deAntes)}
          final={<Final />}
        />
      )}
      {masAntiguos}
      <Lista {...(seOrdena ? reordenar : {})}>
        {vistos.map((renglon, lugar) => (
          // biome-ignore lint/a11y/useKeyWithClickEvents: its menu has the same
          <li
            key={renglon.id}
            ref={fila => void (fila && cinta.mostrarNuevo(renglon, fila))}
            data-lugar={seOrdena ? lugar : undefined}
            onClick={({ target, currentTarget }) => {
              // A menu that belongs to the line stands elsewhere on the page.
              const enFila = currentTarget.contains(target as Node) && !(target as Element).closest('button')
              // A click on a button inside the row belongs to that button; without the `closest`
              // test, opening the menu would also start editing the line.
              if (enFila) void alTocar(cinta, renglon)
            }}
          >
            <Renglon
              cliente={cliente}
              renglon={renglon}
              elegida={renglon.id === cinta.editado?.id}
              alEditar={() => cinta.editar(renglon)}
            />
          </li>
        ))}
      </Lista>
      {seOrdena && (
        <Interruptor
          etiqueta="Agregar IVA 16%"
          detalle="A lo que se escribe; los productos ya lo traen en su precio"
          valor={conIva}
          alCambiar={con => alternarIva(cliente, subgrupo, con)}
        />
      )}
    </Seccion>
  )
})
