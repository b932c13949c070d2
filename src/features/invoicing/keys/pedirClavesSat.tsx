/*
 * Asks for the three SAT keys of one thing in a dialog and hands them to the `guardar` of the
 * caller, so the same form serves wherever the keys are kept. There are two ways through it: the
 * fields, which are checked and normalised by the form before they are saved, and the button for
 * remembered concepts, which saves the chosen keys at once and closes the dialog. Both use the
 * same `guardar`, and the caller just learns whether it came to that.
 */
import { observer } from 'mobx-react-lite'
import { objetosImpuesto } from '#business/sat/CatalogosSat'
import { claveSatSugerida } from '#features/autoparts/familiasSat'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { Boton } from '#ui/fields/Boton'
import { Desplegable } from '#ui/fields/Desplegable'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { BotonSugerirClaves, ponerClaves } from './BotonSugerirClaves'
import { CampoClaveSat } from './CampoClaveSat'
import { elegirConcepto } from './elegirConcepto'
import { type ClavesRenglon, obtenerListaConceptos } from './ListaConceptos'

interface Pedido {
  /** What is sold, in words. */
  titulo: string
  /** What it has so far. */
  claves: ClavesRenglon
  guardar: (claves: ClavesRenglon) => Promise<void>
  /** Whom else they will belong to. */
  ayuda?: string
  /** Those of things that were invoiced before may be taken over. */
  conGuardados: boolean
}

/** With the unit as it stands in its field now. */
const Sugerir = observer(({ de, nombre }: { de: Formulario<ClavesRenglon, true>; nombre: string }) => (
  <BotonSugerirClaves nombre={nombre} claveUnidad={de.datos.claveUnidad} alUsar={ponerClaves(de)} />
))

/** Asks for SAT keys and saves them; the answer tells whether there are some now. */
export async function pedirClavesSat({
  titulo,
  claves,
  guardar,
  ayuda,
  conGuardados,
}: Pedido): Promise<boolean> {
  // These are start values only; the object that came in is never changed, so closing the dialog
  // leaves it as it was.
  const { claveProdServ, claveUnidad, objetoImp } = claves
  // Keys that are there win over proposals. An empty product key is filled from the title where a
  // suggestion exists, and an empty unit becomes H87. A concept without keys comes from
  // `editarClavesConcepto` with ACT, so H87 does not touch it.
  const formulario = new Formulario<ClavesRenglon, true>(
    {
      claveProdServ: claveProdServ.trim() || (claveSatSugerida(titulo) ?? ''),
      claveUnidad: claveUnidad || 'H87',
      objetoImp: objetoImp || '02',
    },
    {
      revisar(datos) {
        // Tests the form of the key, not whether the catalogue has it: 27111602 passes, 2711160
        // does not.
        if (!/^\d{8}$/.test(datos.claveProdServ.trim()))
          return { campo: 'claveProdServ', mensaje: 'La clave del producto tiene 8 dígitos' }
        // Checked in the form in which it is saved below, so " kgm " passes as KGM. Whoever
        // changes the trimming or the upper case here must change it there, too.
        if (!/^[A-Z0-9]{2,3}$/.test(datos.claveUnidad.trim().toUpperCase()))
          return { campo: 'claveUnidad', mensaje: 'Elige la unidad, como H87 (pieza)' }
        return undefined
      },
      async guardar(datos) {
        await guardar({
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
  const hayGuardados = conGuardados && conceptos.todos.length > 0
  const hecho = await abrirDialogo<true>(cerrar => (
    <DialogoFormulario de={formulario} titulo="Claves SAT del concepto" subtitulo={titulo} cerrar={cerrar}>
      <Sugerir de={formulario} nombre={titulo} />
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
      {ayuda && <small>{ayuda}</small>}
      {hayGuardados && (
        <Boton
          variante="texto"
          icono="label_outlined"
          etiqueta="Conceptos guardados"
          alPresionar={async () => {
            const concepto = await elegirConcepto(titulo)
            if (!concepto) return
            // Goes past the fields, so whatever was typed in them is dropped. The dialog closes
            // only after the keys are saved.
            await guardar(concepto)
            cerrar(true)
          }}
        />
      )}
    </DialogoFormulario>
  ))
  // Closing without saving counts as no.
  return hecho === true
}
