import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { tienePermiso } from '#nav/access/permisos'
import { equipoSeMueve } from '#platform/equipoSeMueve'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { confirmarSiNo } from '#ui/dialogs/dialogos'
import { Formulario } from '#ui/forms/Formulario'
import { obtenerUbicacionActual } from '#ui/maps/obtenerUbicacionActual'
import { type Cita, enColumnas, lugarDe, obtenerListaCitas } from '../ListaCitas'

export interface OpcionesCita {
  cita?: Cita
  /** What is already known of a new one. */
  nueva?: Partial<Cita>
  /** From the file of a customer: it is with him. */
  conCliente?: true
}

type Contacto = 'ninguno' | 'cliente' | 'proveedor'

/** Minutes before the start, as the form offers them. */
export const AVISOS = [0, 15, 30, 60, 120]
export const OTRO_AVISO = -1

export const puedeCitarProveedor = () => tienePermiso('acc.crm.cita_proveedor')

const enUnaHora = () => {
  const inicio = new Date(Date.now() + 3_600_000)
  inicio.setSeconds(0, 0)
  return inicio
}

const enMinutos = (texto: string, usual: number, minimo: number) => {
  const minutos = /^\d+$/.test(texto.trim()) ? Number(texto) : usual
  return minutos < minimo ? usual : minutos
}

function contactoInicial({ cliente, proveedor }: Cita): Contacto {
  if (cliente) return 'cliente'
  return proveedor && puedeCitarProveedor() ? 'proveedor' : 'ninguno'
}

export function nuevoFormularioCita({ cita, nueva = {} }: OpcionesCita) {
  const lista = obtenerListaCitas()
  const { yo } = obtenerListaUsuarios()
  const vista = cita ?? lista.nuevo({ persona: yo, creador: yo, inicio: enUnaHora(), ...nueva })
  const { recordarMinutosAntes: recordar, proveedor, cliente, inicio = enUnaHora() } = vista
  return new Formulario(
    {
      titulo: vista.titulo || (cliente ? 'Cita con cliente' : 'Cita'),
      notas: vista.notas,
      persona: vista.persona,
      contacto: contactoInicial(vista),
      cliente,
      proveedor,
      inicio,
      duracion: String(vista.duracionMinutos),
      recordar: AVISOS.includes(recordar) ? recordar : OTRO_AVISO,
      minutos: String(recordar || 60),
      avisarUnDiaAntes: vista.avisarUnDiaAntes,
      destino: lugarDe(vista),
    },
    {
      revisar: datos =>
        datos.contacto === 'proveedor' && !datos.proveedor
          ? { campo: 'proveedor', mensaje: 'Selecciona un proveedor del catálogo (no es cliente)' }
          : undefined,
      guardar: async (datos, identidad) => {
        const movida = cita !== undefined && Number(cita.inicio) !== Number(datos.inicio)
        if (movida && cita.estado !== 'PENDIENTE') {
          const si = await confirmarSiNo(
            'Reagendar cita',
            'Al cambiar la fecha/hora esta cita se reabrirá como pendiente. ¿Continuar?',
            { si: 'Sí, reagendar' },
          )
          if (!si) return undefined
        }
        const { contacto, duracion, recordar, minutos, destino, titulo, notas, ...resto } = datos
        // Who may not meet suppliers doesn't take one away either.
        const deAntes = contacto === 'ninguno' && !puedeCitarProveedor() ? vista.proveedor : ''
        return lista.guardar(
          {
            ...vista,
            ...resto,
            ...enColumnas(destino),
            idUuid: cita?.idUuid ?? identidad,
            titulo: titulo.trim() || (contacto === 'proveedor' ? CON_PROVEEDOR : 'Cita'),
            notas: notas.trim(),
            cliente: contacto === 'cliente' ? datos.cliente : '',
            proveedor: contacto === 'proveedor' ? datos.proveedor : deAntes,
            duracionMinutos: enMinutos(duracion, 60, 1),
            recordarMinutosAntes: recordar === OTRO_AVISO ? enMinutos(minutos, 60, 0) : recordar,
            estado: movida ? 'PENDIENTE' : vista.estado,
          },
          cita,
        )
      },
    },
  )
}

export type FormularioDeCita = ReturnType<typeof nuevoFormularioCita>

/**
 * Where the device is, as long as nobody has chosen a place: who notes one on the way comes back there. From a counter, with a touch
 * screen or without, it would lead everybody to the shop. Nobody is asked for leave by a form that he has just opened.
 */
export async function proponerDestino(f: FormularioDeCita): Promise<void> {
  if (
    !equipoSeMueve() ||
    f.datos.destino ||
    (await plataforma().permisos.estado('ubicacion')) !== 'concedido'
  )
    return
  const aqui = await obtenerUbicacionActual().catch(() => undefined)
  if (aqui && !f.datos.destino) f.completar('destino', aqui)
}

const CON_PROVEEDOR = 'Cita a proveedor'
const TITULOS_PROPIOS = ['', 'Cita', 'Cita con cliente']

/** Where nobody has named it, it is called after him. */
export function elegirProveedor(f: FormularioDeCita, proveedor: string) {
  f.cambiar('proveedor', proveedor)
  const nombre = buscar('ListaProveedores').porUuid(proveedor)?.nombre
  if (nombre && TITULOS_PROPIOS.includes(f.datos.titulo.trim())) f.cambiar('titulo', `Cita · ${nombre}`)
}

/** With whom it is changes its name, unless somebody gave it one. */
export function cambiarContacto(f: FormularioDeCita, contacto: Contacto) {
  f.cambiar('contacto', contacto)
  const titulo = f.datos.titulo.trim()
  if (contacto !== 'proveedor' && titulo === CON_PROVEEDOR) f.cambiar('titulo', 'Cita')
  if (contacto === 'proveedor' && TITULOS_PROPIOS.includes(titulo)) f.cambiar('titulo', CON_PROVEEDOR)
}
