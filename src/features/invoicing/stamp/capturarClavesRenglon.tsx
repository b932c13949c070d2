/*
 * Opens a form for the SAT keys of one line and resolves to true once they are stored. There are
 * two ways there: submitting the form, which checks and tidies the values, or picking a saved
 * concept, which is stored as it is. Both write through `guardarClavesRenglon`, using the line's
 * place in the sale. The `venta` passed in keeps its old lines, so a caller that goes on using it
 * must read it again.
 */
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { objetosImpuesto } from '#business/sat/CatalogosSat'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { Boton } from '#ui/fields/Boton'
import { Desplegable } from '#ui/fields/Desplegable'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { CampoClaveSat } from '../keys/CampoClaveSat'
import { elegirConcepto } from '../keys/elegirConcepto'
import { type ClavesRenglon, obtenerListaConceptos } from '../keys/ListaConceptos'
import type { RevisionConcepto } from '../revisarFacturacion'
import { guardarClavesRenglon } from './clavesRenglon'

/** Asks for the SAT keys of one line; the answer tells whether it has them now. */
export async function capturarClavesRenglon(
  venta: DetalleVenta,
  { renglon, lugar, titulo }: RevisionConcepto,
): Promise<boolean> {
  const { claveProdServ, claveUnidad, objetoImp } = renglon
  // With `||` an empty text gets the default too, not only a missing value. The product key has no
  // default and must be entered.
  const formulario = new Formulario<ClavesRenglon, true>(
    { claveProdServ, claveUnidad: claveUnidad || 'H87', objetoImp: objetoImp || '02' },
    {
      revisar(datos) {
        if (!/^\d{8}$/.test(datos.claveProdServ.trim()))
          return { campo: 'claveProdServ', mensaje: 'La clave del producto tiene 8 dígitos' }
        // Checked in the same tidied form that `guardar` stores: " h87 " passes and is written as
        // "H87".
        if (!/^[A-Z0-9]{2,3}$/.test(datos.claveUnidad.trim().toUpperCase()))
          return { campo: 'claveUnidad', mensaje: 'Elige la unidad, como H87 (pieza)' }
        return undefined
      },
      async guardar(datos) {
        await guardarClavesRenglon(venta, lugar, {
          claveProdServ: datos.claveProdServ.trim(),
          claveUnidad: datos.claveUnidad.trim().toUpperCase(),
          objetoImp: datos.objetoImp,
        })
        return true
      },
      alFallar: 'No se pudieron guardar las claves SAT.',
    },
  )
  const conceptos = obtenerListaConceptos()
  await conceptos.carga
  const hayGuardados = renglon.idArticulo === undefined && conceptos.todos.length > 0
  const hecho = await abrirDialogo<true>(cerrar => (
    <DialogoFormulario de={formulario} titulo="Claves SAT" subtitulo={titulo} cerrar={cerrar}>
      <MarcoDeCampo de={formulario} campo="claveProdServ">
        {campo => <CampoClaveSat {...campo} catalogo="prodServ" titulo={titulo} autoFocus />}
      </MarcoDeCampo>
      <MarcoDeCampo de={formulario} campo="claveUnidad">
        {campo => <CampoClaveSat {...campo} catalogo="unidad" />}
      </MarcoDeCampo>
      <MarcoDeCampo de={formulario} campo="objetoImp">
        {campo => (
          <Desplegable
            {...campo}
            etiqueta="Objeto de impuesto"
            opciones={objetosImpuesto.map(({ clave, descripcion }) => ({
              valor: clave,
              etiqueta: `${clave} — ${descripcion}`,
            }))}
          />
        )}
      </MarcoDeCampo>
      {hayGuardados && (
        <Boton
          variante="texto"
          icono="label_outlined"
          etiqueta="Conceptos guardados"
          alPresionar={async () => {
            const concepto = await elegirConcepto()
            // Nothing picked: the form stays open with what was typed.
            if (!concepto) return
            // Stored before closing, so that the caller finds the new keys when it reads the sale.
            // Whatever was typed in the form is dropped.
            await guardarClavesRenglon(venta, lugar, concepto)
            cerrar(true)
          }}
        />
      )}
    </DialogoFormulario>
  ))
  // Dismissing the dialog gives undefined, which becomes false here.
  return hecho === true
}
