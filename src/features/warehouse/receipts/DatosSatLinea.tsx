/*
 * Warns beside a receipt line that its product lacks tax data, and passes what the supplier's
 * invoice says on to the editor as a starting hint.
 */
import { observer } from 'mobx-react-lite'
import { tieneDatosSat } from '#business/supplier/datosSat'
import { editarDatosSat } from '#features/suppliers/review/puertas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { buscar } from '#registry'
import { Boton } from '#ui/fields/Boton'
import type { RenglonIngreso } from './DatosIngreso'

/** Seen where the business makes invoices: without these keys none can name the product. */
export const DatosSatLinea = observer(({ linea }: { linea: RenglonIngreso }) => {
  const { sat = {} } = linea
  const articulo = buscar('ListaArticulos').porUuid(linea.articulo ?? '')
  if (!articulo || tieneDatosSat(articulo) || !moduloEnUso('cfdi')) return null
  // Without a key the second entry is falsy, so both branches filter before joining; with key 123
  // the button reads "Sin datos SAT · el XML trae 123 · Agregar".
  const texto = ['Sin datos SAT', sat.claveProdServ && `el XML trae ${sat.claveProdServ}`]
  // Whoever may not edit products still reads the warning, only as plain text.
  return puedeEditarArticulos() ? (
    <Boton
      variante="texto"
      icono="receipt_long_outlined"
      etiqueta={[...texto, 'Agregar'].filter(Boolean).join(' · ')}
      alPresionar={() => editarDatosSat(articulo, sat)}
    />
  ) : (
    <small>{texto.filter(Boolean).join(' · ')}</small>
  )
})
