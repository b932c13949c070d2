/*
 * The counter's screen: lines, names and total come from a `Despachador`, and the page of lines
 * from the catalogue does the rest. Saving there hands the stored note to `alGuardar`, which
 * clears the form and opens the note's code. The actions bring back the last code, open the
 * customer's screen where there is a second one, and copy the secret.
 */
import { observer } from 'mobx-react-lite'
import { PaginaRenglones } from '#features/catalogue/puertas'
import { abrirPantallaCliente, haySegundaPantalla } from '#features/devices/puertas'
import { useControlador } from '#nav/routes/pagina'
import { copiarTexto } from '#ui/dialogs/avisos'
import { Campos } from '#ui/forms/Campos'
import { Seccion } from '#ui/pages/Seccion'
import { formatearDinero } from '#ui/text/formato'
import { secretoDespacho } from '../secretoDespacho'
import { Despachador } from './Despachador'
import { mostrarNota } from './mostrarNota'

/**
 * It is the secret that `mostrarNota` signs with, so a till needs it to read this counter's codes.
 */
const copiarSecreto = async () =>
  copiarTexto(await secretoDespacho(), 'Secreto copiado; pégalo en la caja', 'Despachador')

/** Gathers what a customer takes; he pays at the till. */
export default observer(function PantallaDespachador() {
  const de = useControlador('Despachador', () => new Despachador())
  const { f, renglones, ultima } = de
  return (
    <PaginaRenglones
      formulario={f}
      de={renglones}
      titulo="Despachador"
      icono="receipt_long"
      etiqueta="Armar nota y QR"
      precio="Precio"
      conImporte
      total={formatearDinero(renglones.importe)}
      alGuardar={async nota => {
        // Cleared before the dialog opens; the code is made from `nota`, which no longer depends
        // on the form.
        de.siguiente()
        await mostrarNota(nota)
      }}
      acciones={[
        ultima && { icono: 'qr_code_2', etiqueta: 'Último código', alPresionar: () => mostrarNota(ultima) },
        haySegundaPantalla() && {
          icono: 'tv',
          etiqueta: 'Pantalla cliente',
          alPresionar: abrirPantallaCliente,
        },
        { icono: 'key', etiqueta: 'Copiar secreto de caja', alPresionar: copiarSecreto, enMenu: true },
      ]}
    >
      <Seccion titulo="La nota" icono="receipt_long" subtitulo="Se cobra en la caja, en «Por cobrar»">
        <Campos de={f} nombres={['despachador', 'cliente']} />
      </Seccion>
    </PaginaRenglones>
  )
})
