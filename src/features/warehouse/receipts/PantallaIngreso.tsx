/*
 * Captures a goods receipt: supplier, payment, lines with their costs, and the paper they came
 * with. A ControladorIngreso holds the form and its lines; the page and its sections read from it
 * and write back through it. On opening, empezar waits for the catalogue, the suppliers and the
 * form's own check, then fills the form from an earlier receipt, an order or an unfinished paper.
 * Orders and papers go through aplicar, which adds their lines and then asks about what doesn't
 * match. After saving, a notice tells where the money came from and the detail page takes the
 * form's place.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { otraCajaDe } from '#business/drawer/cajaDeCobro'
import type { CobroSinVenta } from '#business/drawer/cobroSinVenta'
import { puedeCobrar } from '#business/drawer/puedeCobrar'
import { proveedoresDisponibles } from '#business/supplier/proveedoresDisponibles'
import type { ResultadoRevisionPrecarga } from '#business/supplier/recepcion'
import { PaginaRenglones } from '#features/catalogue/puertas'
import { seOfrecenEtiquetas } from '#features/printing/labels/puertas'
import { ingresoDePedido } from '#features/suppliers/orders/puertas'
import { SelectorProveedor } from '#features/suppliers/puertas'
import { precargarIngreso, retomarPrecarga, revisarDeNuevo } from '#features/suppliers/review/puertas'
import { abrirRuta, reemplazarRuta } from '#nav/routes/navegador'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisarGuardado } from '#ui/dialogs/avisarGuardado'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoFecha } from '#ui/fields/CampoFecha'
import { Interruptor } from '#ui/fields/Interruptor'
import { InterruptorConIva } from '#ui/fields/InterruptorConIva'
import { EnFila } from '#ui/fields/Par'
import { Campo } from '#ui/forms/Campo'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { contar } from '#ui/lists/NombreRegistros'
import { Seccion } from '#ui/pages/Seccion'
import { conDedo, usePantallaAncha } from '#ui/pantalla'
import { formatearDinero } from '#ui/text/formato'
import { ofrecerEnvases } from '../containers/ofrecerEnvases'
import { CaducidadLinea } from './CaducidadLinea'
import { ControladorIngreso } from './ControladorIngreso'
import { totalesCaptura } from './DatosIngreso'
import { DatosSatLinea } from './DatosSatLinea'
import type { Ingreso } from './Ingreso'
import { PrecioLinea } from './PrecioLinea'

const Par = styled('div')({ display: 'grid', gridTemplateColumns: '1fr 1fr', gap: 10 })

/**
 * The origin goes to precargarIngreso and the rest is spread onto the button. The const assertion
 * keeps each origin a literal, not a plain string.
 */
const ORIGENES = [
  { origen: 'camara', etiqueta: 'Cámara', icono: 'photo_camera_outlined' },
  { origen: 'galeria', etiqueta: 'Galería', icono: 'photo_library_outlined' },
  { origen: 'archivo', etiqueta: 'Archivo (PDF/XML/imagen)', icono: 'attach_file' },
] as const

/** With a mouse each of them would open the same window, in which there is no camera. */
const origenes = () => (conDedo() ? ORIGENES : ORIGENES.filter(({ origen }) => origen === 'archivo'))

/**
 * The keys serve twice, as the title of the notice and to choose its wording: 3 lines of an order
 * read "3 línea(s) precargadas. Revisa costos y pulsa «Guardar ingreso»."
 */
const REVISA = { Pedido: 'precargadas. Revisa costos', 'Precarga aplicada': 'agregadas. Revisa' }

/**
 * Puts what was read into the receipt and then settles two doubts with the user: ordered articles
 * the paper doesn't name, and lines that were already typed by hand. Both questions default to
 * keeping the lines, since goods may really have come that way.
 */
async function aplicar(
  ingreso: ControladorIngreso,
  leido: ResultadoRevisionPrecarga | undefined,
  titulo: keyof typeof REVISA,
) {
  // Undefined means there is nothing to apply, so the receipt stays untouched and nothing is
  // announced.
  if (!leido) return
  // Worked out before aplicar changes the lines, because it compares the paper with the receipt as
  // it stood.
  const sinPapel = ingreso.sinPapel(leido) ?? []
  const lineas = ingreso.aplicar(leido)
  // A count of 0 is reported for an order, where it means nothing is left to receive; a paper that
  // adds no lines passes without a notice.
  if (lineas > 0) avisarHecho(`${lineas} línea(s) ${REVISA[titulo]} y pulsa «Guardar ingreso».`, titulo)
  // What one supplier brings of it has come, or is no longer in the catalogue.
  else if (titulo === 'Pedido')
    mostrarAviso(titulo, 'De esta parte del pedido ya no falta nada por ingresar.')
  // With no such lines the dialog isn't opened and quitar is false. Otherwise it waits for the
  // answer, and the second question comes after it, so the two never stand on screen together.
  const quitar =
    sinPapel.length > 0 &&
    (await confirmar(
      'Faltan en el documento',
      contar(sinPapel.length, [
        'artículo del pedido no viene en el documento. Si no llegó, quítalo: sigue pendiente en el pedido.',
        'artículos del pedido no vienen en el documento. Si no llegaron, quítalos: siguen pendientes en el pedido.',
      ]),
      { confirmar: 'Quitarlos', cancelar: 'Sí llegaron' },
    ))
  if (quitar) ingreso.renglones.quitar(...sinPapel)

  // Asked for after the paper has been applied and the unwanted lines are gone, so it looks at the
  // lines that remain.
  const escritas = ingreso.escritasAparte(leido)
  const repetidas =
    escritas.length > 0 &&
    (await confirmar(
      'Ya estaban en la lista',
      contar(escritas.length, [
        'artículo del documento ya lo habías agregado. Si es la misma entrega, quita el tuyo para que no entre dos veces.',
        'artículos del documento ya los habías agregado. Si es la misma entrega, quita los tuyos para que no entren dos veces.',
      ]),
      { confirmar: 'Quitar los míos', cancelar: 'Llegaron aparte' },
    ))
  // Takes out the lines typed by hand and leaves those of the paper, so one delivery isn't
  // received twice.
  if (repetidas) ingreso.renglones.quitar(...escritas)
}

/** An order that has arrived, a receipt that was wrong, or a paper that was left half read. */
async function empezar(
  ingreso: ControladorIngreso,
  { pedido, proveedor, otra }: Readonly<Record<string, string>>,
) {
  // Both loads are started together and awaited with the form's check, as articles and suppliers
  // must be there before anything can be matched to them.
  const listas = [buscar('ListaArticulos').carga, buscar('ListaProveedores').carga]
  await Promise.all([...listas, ingreso.f.revision])
  // Comes after the supplier list has loaded, since a supplier can't be proposed from an empty
  // one.
  ingreso.proponerProveedor()
  // Read after the waiting, so that what was typed in the meantime counts as touched.
  const { tocado } = ingreso.f
  // An earlier receipt goes before an order if the query names both. A form already touched is
  // left alone, so coming back to the page doesn't write over the user's work.
  if (otra) return tocado ? undefined : ingreso.repetir(otra)
  // The form is checked before ingresoDePedido is called, so a touched form doesn't even read the
  // order. Without otra or pedido the code goes on to an unfinished paper.
  if (pedido) return tocado ? undefined : aplicar(ingreso, await ingresoDePedido(pedido, proveedor), 'Pedido')
  // Also where some lines were typed before the paper: it was read for this very receipt.
  await aplicar(ingreso, await retomarPrecarga(ingreso.f.datos.vinculo), 'Precarga aplicada')
}

/** The ticket or invoice that came with the goods. */
const Papeles = observer(({ ingreso }: { ingreso: ControladorIngreso }) => {
  // Undefined when no paper or order is tied to the receipt. The row below needs an alias, a
  // supplier folio or a fiscal UUID in it, not just the link itself.
  const { vinculo } = ingreso.f.datos
  // Of an order alone there is no paper; of a receipt that is typed again only its numbers are left.
  const ligado = vinculo && (vinculo.alias.length > 0 || vinculo.folioProveedor || vinculo.uuidCfdi)
  return (
    <Seccion titulo="Precargar desde foto o archivo" icono="document_scanner_outlined">
      <small>
        Ticket, factura PDF, XML o captura (hasta 6 fotos o páginas). Revisas y corriges antes de aplicar.
      </small>
      <EnFila>
        {origenes().map(({ origen, ...boton }) => (
          <Boton
            key={origen}
            {...boton}
            alPresionar={async () =>
              aplicar(ingreso, await precargarIngreso(origen, vinculo), 'Precarga aplicada')
            }
          />
        ))}
      </EnFila>
      {ligado && (
        <EnFila>
          <span>
            {[
              'Ligado a la precarga',
              vinculo.folioProveedor && `folio ${vinculo.folioProveedor}`,
              vinculo.uuidCfdi && 'con folio fiscal',
              vinculo.idsDocumentos?.length && `${vinculo.idsDocumentos.length} documento(s)`,
            ]
              .filter(Boolean)
              .join(' · ')}
          </span>
          {vinculo.idsDocumentos?.length === 1 && (
            <Boton
              variante="texto"
              icono="fact_check_outlined"
              etiqueta="Revisar de nuevo"
              alPresionar={async () => {
                // The current header goes along to the review, so it starts from what the user has
                // corrected on the form and not from what was first read.
                const { proveedor: idProveedor, referencia, fecha, aCredito } = ingreso.f.datos
                const corregido = await revisarDeNuevo(vinculo, { idProveedor, referencia, fecha, aCredito })
                // Goes straight to the controller with corregido set and not through aplicar, so
                // neither the notice nor the two questions come up again. Leaving the review
                // without a result changes nothing.
                if (corregido) ingreso.aplicar(corregido, { corregido: true })
              }}
            />
          )}
          <Boton
            variante="texto"
            icono="link_off"
            etiqueta="Quitar vínculo"
            alPresionar={ingreso.quitarPapel}
          />
        </EnFila>
      )}
    </Seccion>
  )
})

/**
 * Runs once the receipt is saved. The other drawer comes in as a parameter because it is part of
 * the form's data and isn't taken from the saved receipt.
 */
function alGuardar({ idProveedor, deCaja, totalCosto }: Ingreso, otraCaja: CobroSinVenta | undefined) {
  const deDonde = otraCaja ? otraCajaDe(otraCaja) : 'la caja'
  // The amount is named when the money came from a drawer: a total of 500 without another drawer
  // ends in "salieron", the formatted 500 and "de la caja". On credit or paid otherwise, the
  // sentence stops at "correctamente".
  const pagado = deCaja ? `: salieron ${formatearDinero(totalCosto)} de ${deDonde}` : ''
  avisarGuardado(`Ingreso guardado correctamente${pagado}`, 'Ingreso pendiente')
  // Not awaited, so the offer of containers doesn't hold up the move to the detail page. The
  // receipt holds the supplier's UUID, while the offer takes the idProveedor of the list entry,
  // undefined if it isn't found.
  void ofrecerEnvases({ idProveedor: buscar('ListaProveedores').porUuid(idProveedor)?.idProveedor })
}

interface PropsDatos {
  ingreso: ControladorIngreso
  /** Where no other place has room for the switch. */
  conIva: boolean
}

/** From whom it is, how it is paid, and what belongs to all of it. */
const DatosIngreso = observer(({ ingreso, conIva }: PropsDatos) => {
  // The conIva property says whether to draw the switch here; the setting itself is
  // ingreso.conIva. Credit can't be switched while there is no supplier to owe, and the drawer
  // switch is hidden while credit is on, so the two ways of paying aren't offered side by side.
  const { f, renglones } = ingreso
  const { datos } = f
  return (
    <Seccion titulo="Datos del ingreso" icono="receipt_long_outlined">
      {proveedoresDisponibles() && (
        <>
          <MarcoDeCampo de={f} campo="proveedor">
            {campo => (
              <SelectorProveedor
                {...campo}
                indispensable
                alCambiar={uuid => {
                  // The choice goes through the controller and not through f.cambiar, unlike the
                  // plain fields of this section.
                  ingreso.elegirProveedor(uuid)
                  // Called after the supplier is set, so that the search for articles goes on from
                  // there.
                  renglones.seguirBuscando()
                }}
              />
            )}
          </MarcoDeCampo>
          <Interruptor
            etiqueta="Compra a crédito"
            detalle="Al guardar, el total se suma a la deuda con el proveedor."
            valor={datos.aCredito}
            deshabilitado={!datos.proveedor}
            alCambiar={valor => f.cambiar('aCredito', valor)}
          />
        </>
      )}
      {puedeCobrar() && !datos.aCredito && (
        <Interruptor
          etiqueta="Pagada con efectivo de la caja"
          detalle={
            datos.otraCaja
              ? `La pagó ${otraCajaDe(datos.otraCaja)}: al guardar, el total sale de ahí.`
              : 'Al guardar, el total sale de la caja. No lo anotes también como gasto.'
          }
          valor={datos.deCaja}
          alCambiar={valor => f.cambiar('deCaja', valor)}
        />
      )}
      <Par>
        <Campo de={f} campo="referencia" etiqueta="Referencia" pista="Ref. (opcional)" />
        <CampoFecha
          etiqueta="Fecha"
          valor={datos.fecha}
          hasta={new Date()}
          alCambiar={fecha => f.cambiar('fecha', fecha)}
        />
      </Par>
      <Campo de={f} campo="observaciones" etiqueta="Observaciones" pista="Observaciones (opcional)" />
      {seOfrecenEtiquetas() && (
        <Interruptor
          etiqueta="Imprimir etiquetas al guardar"
          detalle="Una etiqueta por pieza en las líneas marcadas"
          valor={ingreso.conEtiquetas}
          alCambiar={valor => buscar('PreferenciasApp').cambiar({ etiquetasAlGuardarIngreso: valor })}
        />
      )}
      {conIva && (
        <Interruptor etiqueta="Costos con IVA" valor={ingreso.conIva} alCambiar={ingreso.cambiarConIva} />
      )}
    </Seccion>
  )
})

/** Goods have arrived: from whom, what, how many and what they cost. */
export default observer(function PantallaIngreso() {
  const { consulta } = useRuta()
  const ingreso = useControlador('ControladorIngreso', () => new ControladorIngreso())
  const { f, renglones, conIva } = ingreso
  // Runs on opening and again if the query changes. The void drops the promise, since an effect
  // may return nothing but a cleanup function.
  useEffect(() => void empezar(ingreso, consulta), [ingreso, consulta])
  const { datos } = f
  // Computed from the form's data on each drawing, so the total and the tax in the footer follow
  // what is typed.
  const { subtotal, totalCosto } = totalesCaptura(datos)
  // Whoever holds the paper and a phone begins with its picture.
  const alPrincipio = !usePantallaAncha()
  // Built once and placed in one of two spots: above the receipt's data on a narrow screen, below
  // it on a wide one. The tax switch moves as well, into DatosIngreso when narrow and beside the
  // entry when wide, so there is one of it at a time.
  const papeles = <Papeles ingreso={ingreso} />
  // The footer splits subtotal and tax when costs are typed without IVA and the two totals differ:
  // 100 and 116 give Impuestos 16. The payment text puts credit before the drawer, so a receipt on
  // credit never reads as paid. The label button names what pressing it will do, not the present
  // state.
  return (
    <PaginaRenglones
      formulario={f}
      de={renglones}
      titulo="Ingresar mercancía"
      icono="move_to_inbox_outlined"
      acciones={[
        {
          icono: 'history',
          etiqueta: 'Historial',
          alPresionar: () => abrirRuta('/historial-ingresos-mercancia'),
        },
      ]}
      etiqueta="Guardar ingreso"
      alGuardar={guardado => alGuardar(guardado, datos.otraCaja)}
      siempreNuevo
      alTerminar={({ idUuid }) => {
        // The form's route is replaced and not stacked, so going back from the detail doesn't lead
        // to a form whose receipt is already saved.
        void reemplazarRuta('/detalle-ingreso-mercancia', { consulta: { id: idUuid } })
      }}
      quien={[
        buscar('ListaProveedores').porUuid(datos.proveedor)?.nombre,
        datos.aCredito ? 'a crédito' : datos.deCaja && 'pagado de la caja',
      ]
        .filter(Boolean)
        .join(', ')}
      total={formatearDinero(totalCosto)}
      precio={`Costo ${conIva ? 'con' : 'sin'} IVA`}
      juntoAEntrada={!alPrincipio && <InterruptorConIva conIva={conIva} alCambiar={ingreso.cambiarConIva} />}
      conImporte
      datos={({ nota }, articulo) => [articulo?.sku && `SKU ${articulo.sku}`, nota]}
      otraCifra={(linea, alTerminar) => (
        <CaducidadLinea linea={linea} ingreso={ingreso} alTerminar={alTerminar} />
      )}
      detalle={linea => (
        <>
          <PrecioLinea linea={linea} ingreso={ingreso} />
          <DatosSatLinea linea={linea} />
        </>
      )}
      final={linea => (
        <>
          {ingreso.conEtiquetas && (
            <BotonIcono
              icono={linea.sinEtiqueta ? 'label_off_outlined' : 'label'}
              etiqueta={`${linea.sinEtiqueta ? 'Con' : 'Sin'} etiquetas: ${renglones.nombreDe(linea)}`}
              tamano={20}
              alPresionar={() => renglones.cambiar(linea, { sinEtiqueta: !linea.sinEtiqueta })}
            />
          )}
          <BotonIcono
            icono="sticky_note_2_outlined"
            etiqueta={`Nota de ${renglones.nombreDe(linea)}`}
            tamano={20}
            alPresionar={() => ingreso.escribirNota(linea)}
          />
        </>
      )}
      vacio="Aún no hay líneas agregadas"
      pie={
        !conIva &&
        totalCosto !== subtotal && (
          <>
            <span>Subtotal {formatearDinero(subtotal)}</span>
            <span>Impuestos {formatearDinero(totalCosto - subtotal)}</span>
          </>
        )
      }
    >
      {alPrincipio && papeles}
      <DatosIngreso ingreso={ingreso} conIva={alPrincipio} />
      {!alPrincipio && papeles}
    </PaginaRenglones>
  )
})
