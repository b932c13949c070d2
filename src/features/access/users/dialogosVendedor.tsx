/*
 * Opens the dialogs in which the sellers of this device are created, given a new PIN or given
 * rights. They hold only what is typed; Vendedores checks, confirms and stores it, and answers
 * undefined when done, a sentence to show, or an empty string when there is nothing more to say.
 * Before a new seller can be entered, the administrator must have a PIN; without one that dialog
 * doesn't open.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { esPin } from '#data/secure/pin'
import type { UsuarioLocal } from '#data/session/UsuariosLocales'
import { buscar } from '#registry'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { CampoPin, pedirPinEquipo } from '#ui/dialogs/questions/DialogoPin'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Formulario } from '#ui/forms/Formulario'
import { cuentaTienePin, escribirPinExistente } from '../pin/asegurarPinCuenta'
import { EditorFacultades } from '../rights/EditorFacultades'
import { guardarPinAdministrador, type Vendedores } from './vendedores'

interface PropsPinVendedor {
  vendedores: Vendedores
  /** Missing: a new one. */
  vendedor?: UsuarioLocal
  cerrar: () => void
}

/** A new seller, or a new PIN for one who is there. */
function DialogoPinVendedor({ vendedores, vendedor, cerrar }: PropsPinVendedor) {
  const [nombre, setNombre] = useState('')
  const [pin, setPin] = useState('')
  const [otro, setOtro] = useState('')
  const [fallaNombre, setFallaNombre] = useState<string>()
  const [fallaPin, setFallaPin] = useState('')
  const [falla, setFalla] = useState('')
  /** A hidden one is typed anew, not mended. */
  const escribirPin = (escrito: string) => {
    setPin(escrito)
    setOtro('')
  }
  const guardar = async () => {
    // Name and PIN are both checked before the return below, so two faults show at once. A seller
    // who is already there keeps his name, and none is checked.
    const deNombre = vendedor ? undefined : vendedores.fallaDeNombre(nombre)
    const dePin = esPin(pin) ? '' : 'El PIN debe tener de 4 a 6 dígitos'
    setFallaNombre(deNombre)
    setFallaPin(dePin)
    setFalla('')
    // A PIN that was refused is emptied together with its repetition, while the name stays.
    if (dePin) escribirPin('')
    if (deNombre || dePin) return
    // The repetition goes along unchecked; Vendedores compares the two.
    const resultado = vendedor
      ? await vendedores.cambiarPin(vendedor, pin, otro)
      : await vendedores.crear(nombre, pin, otro)
    // Three outcomes: undefined closes; a sentence, such as that the PINs don't match, shows at
    // the repetition and empties it; an empty string leaves everything as typed, because the user
    // declined or has already seen the error.
    if (resultado === undefined) return cerrar()
    setFalla(resultado)
    if (resultado) setOtro('')
  }
  return (
    <MarcoDialogo
      titulo={vendedor ? `PIN de «${vendedor.usuario}»` : 'Nuevo vendedor'}
      icono="badge_outlined"
      cerrar={cerrar}
      principal={{ etiqueta: vendedor ? 'Guardar' : 'Crear vendedor', alPresionar: guardar }}
    >
      <div style={{ display: 'grid', gap: 12 }}>
        {!vendedor && (
          <CampoTexto
            etiqueta="Usuario"
            requerido
            ayuda="Letras sin acento, números, punto, guion"
            valor={nombre}
            alCambiar={setNombre}
            error={fallaNombre}
            sinCorreccion
            autoFocus
          />
        )}
        <CampoPin
          etiqueta={vendedor ? 'Nuevo PIN' : 'PIN'}
          ayuda="De 4 a 6 dígitos"
          valor={pin}
          alCambiar={setPin}
          error={fallaPin}
          autoFocus={Boolean(vendedor)}
        />
        <CampoPin etiqueta="Repite el PIN" valor={otro} alCambiar={setOtro} error={falla} />
      </div>
    </MarcoDialogo>
  )
}

const DialogoAutorizaciones = observer(({ vendedores, vendedor, cerrar }: Required<PropsPinVendedor>) => {
  // The initializer runs once per opened dialog. A form built at each render would lose the rights
  // switched so far.
  const [f] = useState(
    () =>
      new Formulario(
        { politica: vendedor.politica },
        {
          // Turns the answer round: Vendedores says undefined for success, the form gets true for
          // it. On a failure guardarPolitica has already told the user, so undefined is enough
          // here.
          guardar: async ({ politica }) =>
            (await vendedores.guardarPolitica(vendedor, politica)) === undefined ? true : undefined,
        },
      ),
  )
  return (
    <DialogoFormulario
      de={f}
      titulo={`Autorizaciones de «${vendedor.usuario}»`}
      icono="verified_user_outlined"
      cerrar={() => cerrar()}
    >
      <EditorFacultades politica={f.datos.politica} alCambiar={politica => f.cambiar('politica', politica)} />
    </DialogoFormulario>
  )
})

/** Where nobody needs a PIN, a seller would come in as the owner: that one's comes first. */
async function hayPinAdministrador(): Promise<boolean> {
  // A function and not a value, because it is asked again after the PIN was typed.
  const yaTiene = () => buscar('EstadoAcceso').tieneClaveLocal
  if (yaTiene()) return true
  // A yes has him type the PIN his account already has. Otherwise he chooses one; when the answer
  // is undefined, neither yes nor no, that PIN is saved with soloAqui set.
  const enLaCuenta = await cuentaTienePin()
  if (enLaCuenta) {
    await escribirPinExistente()
    // Reads the state again instead of assuming success: if the PIN wasn't accepted, no seller can
    // be added yet.
    return yaTiene()
  }
  const pin = await pedirPinEquipo({
    titulo: 'Primero, tu PIN',
    mensaje:
      'Para que cada quien entre como quien es, el equipo pide un PIN al abrir. Crea el tuyo, el del dueño.',
  })
  // Leaving the question gives undefined and ends in false, as does declining the confirmation in
  // guardarPinAdministrador.
  return pin !== undefined && guardarPinAdministrador(pin, undefined, enLaCuenta === undefined)
}

export async function abrirNuevoVendedor(vendedores: Vendedores): Promise<void> {
  if (await hayPinAdministrador())
    await abrirDialogo(cerrar => <DialogoPinVendedor vendedores={vendedores} cerrar={() => cerrar()} />)
}

export const abrirPinVendedor = (vendedores: Vendedores, vendedor: UsuarioLocal) =>
  abrirDialogo(cerrar => (
    <DialogoPinVendedor vendedores={vendedores} vendedor={vendedor} cerrar={() => cerrar()} />
  ))

export const abrirAutorizaciones = (vendedores: Vendedores, vendedor: UsuarioLocal) =>
  abrirDialogo(cerrar => (
    <DialogoAutorizaciones vendedores={vendedores} vendedor={vendedor} cerrar={() => cerrar()} />
  ))
