/*
 * Shows a saved note in a dialog, as a QR code or, where it is too long for one, as its folio in
 * large letters. The code is made anew from the note and the secret each time, so the same
 * function serves a note just saved and the last one called up again.
 */
import { styled } from '@mui/material/styles'
import { copiarTexto } from '#ui/dialogs/avisos'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { CodigoQr } from '#ui/images/CodigoQr'
import { contar } from '#ui/lists/NombreRegistros'
import { formatearDinero } from '#ui/text/formato'
import { codigoDeNota } from '../codigoNota'
import { type NotaDespacho, totalDeNota } from '../ListaNotas'
import { secretoDespacho } from '../secretoDespacho'

const Marco = styled('div')({
  display: 'grid',
  justifyItems: 'center',
  gap: 10,
  // A hundred points a side: a camera needs them as large as the screen allows.
  '& svg': { width: 'min(100%, 68vh)', height: 'auto' },
  '& strong': { fontSize: 34, letterSpacing: 1 },
  '& p': { margin: 0, textAlign: 'center' },
})

/** The code with which the customer goes to the till. */
export async function mostrarNota(nota: NotaDespacho): Promise<void> {
  // `undefined` for a note with too many lines; the copy button then goes as well, and the folio
  // takes the place of the picture.
  const codigo = codigoDeNota(nota, await secretoDespacho())
  // The dialog yields no value: closing it changes nothing in the note.
  await abrirDialogo<void>(
    cerrar => (
      <MarcoDialogo
        titulo={`Nota ${nota.folio} lista para cobrar`}
        subtitulo={[
          nota.cliente,
          contar(nota.renglones.length, ['renglón', 'renglones']),
          formatearDinero(totalDeNota(nota)),
        ]
          .filter(Boolean)
          .join(' · ')}
        icono="qr_code_2"
        ancho={720}
        cerrar={() => cerrar()}
        otras={[
          codigo && {
            etiqueta: 'Copiar código',
            icono: 'content_copy',
            // Copies the very text that the QR code holds, so it can be pasted where nothing
            // scans.
            alPresionar: () => copiarTexto(codigo, 'Código copiado; pégalo en la caja', 'Despachador'),
          },
        ]}
      >
        <Marco>
          {codigo ? (
            <CodigoQr texto={codigo} etiqueta={`Código de la nota ${nota.folio}`} />
          ) : (
            <>
              <strong>{nota.folio}</strong>
              <p>Es muy larga para un código. La caja la tiene en «Por cobrar»: búscala por este folio.</p>
            </>
          )}
        </Marco>
      </MarcoDialogo>
    ),
    'nota-despacho',
  )
}
