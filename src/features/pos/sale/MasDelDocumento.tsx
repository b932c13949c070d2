/*
 * Draws a folding section of controls for the ticket on screen: an internal note, the buyer's
 * telephone, a print switch, two invoice buttons, the footer of a quote and the other papers.
 * Fields write straight to the ticket or its buyer through their own methods, while the buttons
 * call the checkout object or the document helpers. The only state kept here is the key of the
 * ticket for which the section was opened. Everything else is observed, so the parts redraw when
 * the till changes.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { telefonoParaGuardar } from '#business/customer/telefono'
import { abrirWhatsApp } from '#features/notifications/puertas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTelefono } from '#ui/fields/CampoTelefono'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Interruptor } from '#ui/fields/Interruptor'
import { SeccionPlegable } from '#ui/pages/SeccionPlegable'
import type { CompradorVenta } from '../CompradorVenta'
import type { ControladorVenta } from '../ControladorVenta'
import { entregarRemision, guardarPedido } from '../salidasDocumento'
import { PanelPie } from './PanelPie'

/**
 * Called by the button at the end of the telephone field. It works from what stands in the buyer
 * at that moment, so the number needn't have been saved before.
 */
function escribirle({ pais, telefono }: CompradorVenta) {
  // A number of nothing but spaces counts as missing: the notice comes and no chat is opened.
  if (!telefono.trim()) return mostrarAviso('WhatsApp', 'Capture el teléfono del cliente')
  // When telefonoParaGuardar yields an empty result, the number goes out as it was typed instead
  // of not at all.
  return abrirWhatsApp(telefonoParaGuardar(pais, telefono) || telefono)
}

/** Drawn while it is open, and no sale before. */
const Contenido = observer(({ caja }: { caja: ControladorVenta }) => {
  // Read anew on each draw: after a change of ticket the same fields show and write the new one.
  const { actual, cobro } = caja
  const { comprador } = actual
  // The print switch belongs to the preferences of the app and not to this ticket, so it still
  // holds for the sales that follow.
  const preferencias = buscar('PreferenciasApp')
  const { deshabilitarImpresion: sinImpresion } = preferencias
  return (
    <>
      <CampoTexto
        etiqueta="Nota interna (solo sistema)"
        pista="Ejemplo: cotización de 4 cámaras"
        ayuda="Se ve en el historial. No aparece en PDF, ticket ni WhatsApp."
        valor={actual.nota}
        alCambiar={actual.fijarNota}
        maximo={255}
      />
      <CampoTelefono
        etiqueta="Teléfono cliente"
        valor={comprador.telefono}
        alCambiar={comprador.fijarTelefono}
        pais={comprador.pais}
        alCambiarPais={comprador.fijarPais}
        error={comprador.fallaTelefono}
        final={
          <BotonIcono
            icono="chat_outlined"
            etiqueta="Abrir WhatsApp del cliente"
            tamano={20}
            alPresionar={() => escribirle(comprador)}
          />
        }
      />
      <Interruptor
        etiqueta="Deshabilitar impresión (ticket / PDF)"
        icono={sinImpresion ? 'print_disabled' : 'print_outlined'}
        valor={sinImpresion}
        alCambiar={apagar => void preferencias.cambiar({ deshabilitarImpresion: apagar })}
      />
      {cobro.conFactura && (
        <>
          <Boton
            ancho
            icono="verified_outlined"
            etiqueta="Cobrar y facturar"
            deshabilitado={cobro.ocupado}
            alPresionar={cobro.cobrarYFacturar}
          />
          <Boton
            ancho
            icono="preview_outlined"
            etiqueta="Previo factura"
            deshabilitado={cobro.ocupado}
            alPresionar={cobro.previoFactura}
          />
        </>
      )}
      <PanelPie pestana={actual} />
      <OtrosPapeles caja={caja} />
    </>
  )
})

/**
 * A note on credit can't be turned into a quote, and the quote waits while the checkout is busy.
 * The remisión needs its module and at least one line. The text for the supplier has neither
 * condition.
 */
const OtrosPapeles = observer(({ caja: { actual, cobro } }: { caja: ControladorVenta }) => (
  <>
    {!actual.notaCredito && (
      <Boton
        ancho
        icono="picture_as_pdf_outlined"
        etiqueta="Guardar cot y abrir PDF"
        deshabilitado={cobro.ocupado}
        alPresionar={cobro.cotizarYVerPdf}
      />
    )}
    {moduloEnUso('niveles_precio_cliente') && actual.lineas.length > 0 && (
      <Boton
        ancho
        icono="local_shipping_outlined"
        etiqueta="Remisión taller (sin precios PDF)"
        alPresionar={() => entregarRemision(actual)}
      />
    )}
    <Boton
      ancho
      icono="description_outlined"
      etiqueta="Generar TXT para proveedor"
      alPresionar={() => guardarPedido(actual)}
    />
  </>
))

/** What few sales need: notes, telephone, the footer of a quote, other papers. */
export const MasDelDocumento = observer(({ caja }: { caja: ControladorVenta }) => {
  const { clave } = caja.actual
  /** The document for which it was opened: the next one begins without it. */
  const [masDe, setMasDe] = useState('')
  // Opened on ticket A, masDe is A's key. On ticket B the keys differ and the section is folded;
  // back on A it is open again, unless it was opened on B meanwhile. A plain true or false would
  // carry over to every ticket.
  const masAbierto = masDe === clave
  return (
    <SeccionPlegable
      titulo="Más del documento"
      icono="tune"
      expandida={masAbierto}
      alAlternar={() => setMasDe(masAbierto ? '' : clave)}
    >
      <Contenido caja={caja} />
    </SeccionPlegable>
  )
})
