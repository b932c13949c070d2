/*
 * Asks which account to send, checks that it can be paid into, builds its PDF and opens the
 * preview for sharing with a message beside it. Closing the question ends it silently, and an
 * incomplete account ends it with a warning. It works on the data it is given, not on what is
 * stored.
 */
import type { TextosEmpresa } from '#data/settings/Empresa'
import { compartirPdfConPrevio } from '#features/documents/puertas'
import { avisoAdvertencia } from '#ui/dialogs/avisos'
import { ejecutarConProgreso, elegirOpcion } from '#ui/dialogs/dialogos'
import type { OpcionLista } from '#ui/dialogs/preguntas'
import {
  faltaParaTransferir,
  mensajeTransferencia,
  TEXTO_CUENTA,
  type TipoCuenta,
} from './cuentaTransferencia'

const ARCHIVOS: Readonly<Record<TipoCuenta, string>> = {
  Normal: 'datos_cuenta_personal.pdf',
  Fiscal: 'datos_facturacion_fiscal.pdf',
}

/** Hands a customer the data of one account, as a picture and a paper for his chat. */
export async function enviarDatosTransferencia(datos: Omit<TextosEmpresa, 'logoUrl'>): Promise<void> {
  const cuentas: OpcionLista<TipoCuenta>[] = [
    {
      valor: 'Normal',
      etiqueta: TEXTO_CUENTA.Normal.nombre,
      detalle: 'Transferencias sin factura fiscal',
      icono: 'account_balance_wallet_outlined',
    },
    {
      valor: 'Fiscal',
      etiqueta: TEXTO_CUENTA.Fiscal.nombre,
      detalle: 'Transferencias con factura / razón social',
      icono: 'receipt_outlined',
    },
  ]
  const tipo = await elegirOpcion('Enviar por WhatsApp', cuentas, undefined, {
    mensaje: 'Elige qué cuenta va en el PDF',
  })
  if (!tipo) return
  // Checked before any document is made, so a sheet with a missing or mistyped CLABE never reaches
  // the preview.
  const falta = faltaParaTransferir(datos, tipo)
  if (falta) return avisoAdvertencia(falta, { titulo: 'Datos de transferencia' })
  // The PDF module is loaded on first use only, and inside the progress call, so the wait for it
  // is covered as well.
  const bytes = await ejecutarConProgreso('Preparando documento…', async () =>
    (await import('./pdfTransferencia')).pdfTransferencia(datos, tipo),
  )
  await compartirPdfConPrevio(bytes, ARCHIVOS[tipo], '', mensajeTransferencia(datos, tipo))
}
