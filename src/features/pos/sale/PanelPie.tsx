/*
 * Edits the footer of a quote: invoice line, red warning, notes, blue lines and bank account.
 * Values are read from the pie of the ticket. Texts go back through methods of pie, while the two
 * switches and the choice of account go through the ticket itself. With the footer switched off
 * only its switch is drawn. The three restore buttons share one helper, which acts first and then
 * tells what came of it.
 */
import ToggleButton from '@mui/material/ToggleButton'
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup'
import { observer } from 'mobx-react-lite'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Interruptor } from '#ui/fields/Interruptor'
import type { PestanaVenta } from '../PestanaVenta'

/**
 * One title for all the restores; only the message differs.
 */
const restaurado = (que: string) => mostrarAviso('Cotizacion', que)

/** What a quote prints under its lines. */
export const PanelPie = observer(({ pestana }: { pestana: PestanaVenta }) => {
  const { pie } = pestana
  // Builds a restore button from an action and a message. The action is called without its object,
  // so the methods of pie passed in here must be bound to it.
  const restaurar = (accion: () => void, que: () => string) => (
    <Boton
      variante="texto"
      icono="restore"
      etiqueta="Restaurar predeterminado"
      alPresionar={() => {
        // The order matters: the message is a function, asked for only after the action. That of
        // the warning depends on pie.esperaMetros, and a text made beforehand would tell of the
        // state before the restore.
        accion()
        restaurado(que())
      }}
    />
  )
  // LineasAzules and CuentaBancaria are declared further down. That works because they are looked
  // up when the panel is drawn, by which time the whole module has been evaluated.
  return (
    <>
      <Interruptor
        etiqueta="Incluir pie de cotización"
        detalle="Línea factura, advertencia y líneas azules en el PDF"
        valor={pie.incluir}
        alCambiar={pestana.incluirPie}
      />
      {pie.incluir && (
        <>
          <CampoTexto
            etiqueta="Linea factura"
            pista="Texto personalizado (opcional)"
            valor={pie.factura}
            alCambiar={texto => pie.cambiar('factura', texto)}
          />
          {restaurar(pie.restaurarFactura, () => 'Línea factura restaurada')}
          <CampoTexto
            etiqueta="Linea advertencia (roja)"
            pista="SE COTIZO 1 METRO DE CABLE..."
            valor={pie.advertencia}
            alCambiar={pie.cambiarAdvertencia}
            lineas={2}
            final={
              pie.advertencia && (
                <BotonIcono
                  icono="close"
                  etiqueta="Limpiar linea"
                  tamano={20}
                  alPresionar={() => pie.cambiarAdvertencia('')}
                />
              )
            }
          />
          {restaurar(pie.restaurarAdvertencia, () =>
            pie.esperaMetros
              ? 'La línea del cable saldrá cuando cotices algo por metro'
              : 'Línea advertencia restaurada',
          )}
          <CampoTexto
            etiqueta="Notas (salen en el PDF)"
            pista="Direccion, alcance o condiciones extra"
            valor={pie.notas}
            alCambiar={texto => pie.cambiar('notas', texto)}
            lineas={2}
            lineasMaximas={5}
          />
          <LineasAzules pie={pie} />
          <CuentaBancaria pestana={pestana} />
          {restaurar(pie.cargarPredeterminado, () => 'Pie restaurado desde predeterminado')}
        </>
      )}
    </>
  )
})

/**
 * The switch passes only whether the bank data go in and names no account; the pair of buttons
 * passes true together with the account picked.
 */
const CuentaBancaria = observer(({ pestana }: { pestana: PestanaVenta }) => {
  const { pie } = pestana
  // An exclusive group hands over null when the chosen button is pressed again. The test on cuenta
  // drops that null, so that a press can change the account but never leave none chosen.
  return (
    <>
      <Interruptor
        etiqueta="Incluir datos bancarios"
        detalle="Muestra cuenta normal o fiscal en el PDF de cotización"
        valor={pie.incluirBanco}
        alCambiar={incluir => pestana.fijarBanco(incluir)}
      />
      {pie.incluirBanco && (
        <ToggleButtonGroup
          exclusive
          size="small"
          color="primary"
          aria-label="Cuenta bancaria"
          value={pie.cuenta}
          onChange={(_, cuenta) => cuenta && pestana.fijarBanco(true, cuenta)}
        >
          <ToggleButton value="normal">Cuenta normal</ToggleButton>
          <ToggleButton value="fiscal">Cuenta fiscal</ToggleButton>
        </ToggleButtonGroup>
      )}
      {pie.faltaCuenta && (
        <CajaAviso tono="aviso">
          No saldrá en el PDF: esa cuenta aún no tiene datos. Escríbelos en Datos de empresa.
        </CajaAviso>
      )}
    </>
  )
})

/**
 * Lines are edited and deleted by their place. With three lines, deleting index 1 moves the third
 * one there, and React gives its text to the field that already stood at that place. Anything a
 * field kept for itself beside valor would therefore stay with the place and not follow the text.
 * The hints count from one: index 0 reads "Linea azul 1".
 */
const LineasAzules = observer(({ pie }: Pick<PestanaVenta, 'pie'>) => (
  <>
    <strong>Lineas azules</strong>
    {pie.lineasAzules.map((linea, i) => (
      <CampoTexto
        // biome-ignore lint/suspicious/noArrayIndexKey: a line is nothing but its place and its text
        key={i}
        pista={`Linea azul ${i + 1}`}
        valor={linea}
        alCambiar={texto => pie.editarLineaAzul(i, texto)}
        mayusculas="todas"
        // A new one is there to be written.
        autoFocus={!linea}
        final={
          <BotonIcono
            icono="delete_outline"
            etiqueta="Eliminar linea"
            tamano={20}
            alPresionar={() => pie.eliminarLineaAzul(i)}
          />
        }
      />
    ))}
    <Boton variante="tonal" icono="add" etiqueta="Agregar linea" alPresionar={pie.agregarLineaAzul} />
  </>
))
