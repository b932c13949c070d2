/*
 * Asks for the reason of a cancellation in a form and hands it back as a `CancelacionCfdi`,
 * without sending anything itself. The motive decides the rest: only "01" shows the field for the
 * replacing invoice, has it checked and lets it into the result. The caller gets undefined when
 * nothing was chosen, and must then stop.
 */
import { motivosCancelacion } from '#business/sat/CatalogosSat'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { Desplegable } from '#ui/fields/Desplegable'
import { Campo } from '#ui/forms/Campo'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import type { CancelacionCfdi } from '../ApiFacturacion'

/**
 * Five groups of hex digits, 8-4-4-4-12, which with the hyphens make 36 characters; capitals and
 * small letters both pass.
 */
const FOLIO_FISCAL = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/i

/** Asks why an invoice is cancelled; `documento` names it. */
export function pedirMotivoCancelacion(
  documento: string,
  folioFiscal: string,
  /** What becomes of the document. */
  consecuencia?: string,
): Promise<CancelacionCfdi | undefined> {
  // Starts at "02", which needs no replacing invoice, so the form can be sent as it opens.
  const formulario = new Formulario<CancelacionCfdi, CancelacionCfdi>(
    { motivo: '02', folioSustitucion: '' },
    {
      // Returning undefined means that nothing is wrong; otherwise the message goes to the field
      // it names.
      revisar({ motivo, folioSustitucion }) {
        const sustituto = folioSustitucion.trim()
        if (motivo !== '01') return undefined
        const campo = 'folioSustitucion'
        if (!FOLIO_FISCAL.test(sustituto))
          return { campo, mensaje: 'Capture un folio fiscal válido (36 caracteres).' }
        // Compared in small letters because the pattern takes either case: the same folio typed in
        // capitals is still the same invoice, and it can't replace itself.
        return sustituto.toLowerCase() === folioFiscal.toLowerCase()
          ? { campo, mensaje: 'Es el folio de esta misma factura: capture el de la que la sustituye.' }
          : undefined
      },
      // A folio typed under "01" may still be in the form after another motive is chosen. It is
      // emptied here, so the request carries none.
      guardar: async ({ motivo, folioSustitucion }) => ({
        motivo,
        folioSustitucion: motivo === '01' ? folioSustitucion.trim() : '',
      }),
    },
  )
  // The dialog's result is what `guardar` returns.
  return abrirDialogo<CancelacionCfdi>(
    cerrar => (
      <DialogoFormulario
        de={formulario}
        titulo="Cancelar CFDI"
        subtitulo={`${documento} · Folio fiscal ${folioFiscal}`}
        etiqueta="Cancelar CFDI"
        cancelar="Cerrar"
        cerrar={cerrar}
      >
        <span>Inicia la cancelación del CFDI ante el SAT.</span>
        <MarcoDeCampo de={formulario} campo="motivo">
          {campo => (
            <div style={{ display: 'grid', gap: 12 }}>
              <Desplegable
                {...campo}
                etiqueta="Motivo de cancelación"
                opciones={motivosCancelacion.map(({ clave, descripcion }) => ({
                  valor: clave,
                  etiqueta: `${clave} — ${descripcion}`,
                }))}
              />
              {campo.valor === '01' && (
                <Campo
                  de={formulario}
                  campo="folioSustitucion"
                  etiqueta="Folio fiscal del CFDI que lo sustituye"
                  pista="xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx"
                  ayuda="Motivo 01 exige el folio fiscal del comprobante que sustituye a este."
                  sinCorreccion
                  // Copied with a blank before it, it would lose its last digit.
                  filtro={texto => texto.trim()}
                  maximo={36}
                />
              )}
            </div>
          )}
        </MarcoDeCampo>
        {consecuencia && <CajaAviso tono="aviso">{consecuencia}</CajaAviso>}
      </DialogoFormulario>
    ),
    'cancelar-cfdi',
  )
}
