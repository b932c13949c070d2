import { leerJson, leerLista, leerObjeto, leerTexto } from '#data/database/valores'
import { esCuentaDelDueno } from '#data/session/esCuentaDelDueno'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional } from '#registry'
import { normalizarCorreo, normalizarTelefono10 } from './normalizar'

const AJUSTE = 'avisos'
export const MAXIMO_DESTINOS = 5

/** To whom the cloud sends what the owner should know: cash cuts, low stock, tickets. */
interface DestinosAviso {
  readonly whatsapp: readonly string[]
  readonly correos: readonly string[]
}

const textos = (lista: unknown): string[] =>
  (Array.isArray(lista) ? lista : leerTexto(lista).split('\n'))
    .map(uno => leerTexto(uno).trim())
    .filter(Boolean)

const delNegocio = () => buscarOpcional('ConfiguracionNegocio')?.valorDe(AJUSTE) ?? {}

/** What all devices of the business know; nobody, as long as its owner hasn't said. */
export const destinosDelNegocio = (): DestinosAviso => {
  const { whatsapp, correos } = delNegocio()
  return { whatsapp: textos(whatsapp), correos: textos(correos) }
}

/** Whoever is named in one list has been asked. */
export const hayDestinos = (): boolean => Object.values(destinosDelNegocio()).some(lista => lista.length > 0)

const PREGUNTADO = 'onboarding.canal_plancito'

/** The owner has been asked whom to tell: until he signs in again only the settings lead there. */
export const anotarPreguntado = (): Promise<void> => plataforma().preferencias.guardar(PREGUNTADO, true)
export const sePreguntaron = (): boolean => plataforma().preferencias.leer(PREGUNTADO) === true

/** Somebody has just signed in: an owner's "Ahora no" held until now. */
export async function volverAPreguntarDestinos(): Promise<void> {
  if (esCuentaDelDueno()) await plataforma().preferencias.quitar(PREGUNTADO)
}

/** Changes one list or both; what else the business has settled about its notices stays. */
export async function guardarDestinos(cambios: Partial<DestinosAviso>): Promise<void> {
  const configuracion = buscar('ConfiguracionNegocio')
  await configuracion.carga
  const { whatsapp, correos } = { ...destinosDelNegocio(), ...cambios }
  await configuracion.fijar(AJUSTE, {
    corte: true,
    bajo_stock: true,
    ...delNegocio(),
    whatsapp: whatsapp.slice(0, MAXIMO_DESTINOS),
    correos: correos.slice(0, MAXIMO_DESTINOS),
  })
}

/** The one who comes first changes, and the others stay. */
export const conPrimero = (lista: readonly string[], primero: string): string[] => [
  primero,
  ...lista.slice(1).filter(otro => otro !== primero),
]

const CORREOS = 'email_destinatarios_local'
const WHATSAPP = 'whatsapp_config_local'

function leerGuardado(clave: string): unknown {
  const { preferencias } = plataforma()
  const texto = leerTexto(preferencias.leer(clave)).trim()
  return /^[[{]/.test(texto) ? leerJson(texto) : texto
}

/** Who is the business's first to be told; before it has said so, whom this device was set up for. */
export function leerDueno(): { telefono: string; correo: string } {
  const { whatsapp, correos } = destinosDelNegocio()
  const [telefono = ''] = [
    ...whatsapp,
    ...textos(leerLista(leerObjeto(leerGuardado(WHATSAPP)).numerosTelefonicos)),
  ]
  const [correo = ''] = [...correos, ...textos(leerGuardado(CORREOS))]
  return { telefono, correo }
}

/** Whom this device is set up for. As long as the business names nobody he gets no message by that: he must agree first. */
export async function anotarDueno(dicho: { telefono: string; correo: string }): Promise<void> {
  const telefono = normalizarTelefono10(dicho.telefono)
  const correo = normalizarCorreo(dicho.correo)
  const { preferencias } = plataforma()
  if (telefono) await preferencias.guardar(WHATSAPP, JSON.stringify({ numerosTelefonicos: [telefono] }))
  if (correo) await preferencias.guardar(CORREOS, JSON.stringify([correo]))
  const { whatsapp, correos } = destinosDelNegocio()
  await guardarSiHabia({
    ...(telefono && whatsapp.length && { whatsapp: conPrimero(whatsapp, telefono) }),
    ...(correo && correos.length && { correos: conPrimero(correos, correo) }),
  })
}

const guardarSiHabia = async (cambios: Partial<DestinosAviso>) =>
  Object.keys(cambios).length > 0 && guardarDestinos(cambios)
