/*
 * Holds the dialogs that move a pot's money and the wording for its goal, owner and visibility.
 * Each dialog takes the same path: where money leaves, the balance is checked first; pedirDinero
 * then asks for the amount, and its guardar obtains the permission and hands it to the matching
 * function in moverAhorro. A notice follows only if that was done. Balances are read anew by uuid
 * through saldoDe, since the pot passed in may be older than the list. yaMovido goes along so that
 * a movement already booked can be recognised by its uuid.
 */
import { idDePersona, obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { tienePermiso } from '#nav/access/permisos'
import { buscar } from '#registry'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { elegirRegistro } from '#ui/lists/elegirRegistro'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { fechaCorta, formatearDinero } from '#ui/text/formato'
import {
  leerTitulares,
  obtenerAcreedores,
  type Titular,
  tipoTitular,
  titularPorUuid,
} from '../debts/ListaAcreedores'
import { type DineroAnotado, pedirDinero } from '../dialogoDinero'
import { pedirPermisoDeuda } from '../pedirPermisoDeuda'
import { type Ahorro, esPropio, obtenerAhorros, pedirPermisoAhorro } from './ListaAhorros'
import {
  moverAhorro,
  pagarDeudaConAhorro,
  registrarRendimiento,
  transferirAhorro,
  yaMovido,
} from './moverAhorro'

/**
 * One reason is enough: the pot isn't private, it is one's own, or the user has the permission to
 * see private ones.
 */
export const seVe = (ahorro: Ahorro) =>
  !ahorro.privado || esPropio(ahorro) || tienePermiso('acc.ahorros.ver_privados')

/** Whose pot it is, where that is somebody else. */
export function duenoDe(ahorro: Ahorro): string {
  if (esPropio(ahorro)) return ''
  const { dueno, nombreDueno } = ahorro
  const usuarios = obtenerListaUsuarios()
  // Takes the name from the user list first, then the one stored with the pot, then the bare owner
  // value. An empty name counts as missing too, because of the double bars.
  return usuarios.porUuid(usuarios.actual(idDePersona({ usuario: dueno })))?.nombre || nombreDueno || dueno
}

export const puedeMutarAhorros = (): boolean => tienePermiso('acc.ahorros.mutar')

/** A goal is reached half a cent early. */
const estaCumplida = ({ meta, saldo }: Ahorro): boolean => saldo >= meta - 0.005

/**
 * False without a goal, so that callers can leave it out. With a goal of 1000, 999.99 still lacks
 * $0.01, while 999.996 is reached. PantallaAhorros compares the text 'Meta cumplida' literally.
 */
export const faltaPara = (ahorro: Ahorro): string | false =>
  ahorro.meta > 0 &&
  (estaCumplida(ahorro) ? 'Meta cumplida' : `Faltan ${formatearDinero(ahorro.meta - ahorro.saldo)}`)

/** What shall be there, and by when. */
export const textoMeta = ({ meta, metaFecha }: Ahorro): string =>
  meta > 0 ? `${formatearDinero(meta)}${metaFecha ? ` para ${fechaCorta(metaFecha)}` : ''}` : ''

/** The same on paper, with how far it is. */
export function metaConAvance(ahorro: Ahorro): string {
  // Written as a negation so that a goal which is not a number ends here as well, before the
  // division below.
  if (!(ahorro.meta > 0)) return ''
  // With a goal of 1000 and 250 saved the percentage is 25; once reached, the word replaces it, so
  // no figure above 100 is printed.
  return estaCumplida(ahorro)
    ? `Cumplida (${textoMeta(ahorro)})`
    : `${textoMeta(ahorro)} (${Math.round((ahorro.saldo / ahorro.meta) * 100)}%)`
}

/** How far it is, from 0 to 1. */
export const parteDeMeta = ({ meta, saldo }: Ahorro): number | undefined =>
  meta > 0 ? Math.min(Math.max(saldo / meta, 0), 1) : undefined

/**
 * A pot the list no longer has counts as 0, which makes hayPara refuse and leaves a cap of 0.
 */
const saldoDe = ({ idUuid }: Ahorro) => obtenerAhorros().porUuid(idUuid)?.saldo ?? 0
/**
 * The amount and its message are made at the moment of the call. That is why the dialogs pass a
 * function as the cap and not a figure fixed when they opened.
 */
const alcance = (ahorro: Ahorro) => ({
  monto: saldoDe(ahorro),
  mensaje: `No alcanza: el ahorro tiene ${formatearDinero(saldoDe(ahorro))}`,
})
const hayPara = (ahorro: Ahorro, que: string): boolean => {
  // Anything under a cent counts as empty, so a rest left by rounding opens no dialog; 0.01 is
  // enough.
  if (saldoDe(ahorro) > 0.009) return true
  mostrarAviso('Ahorros', `No hay saldo para ${que}`)
  return false
}

/** A deposit or a withdrawal, into one of these subgroups where there are any. */
export async function moverDinero(
  ahorro: Ahorro,
  direccion: 'deposito' | 'retiro',
  { nombres = [], elegido = '' }: { nombres?: readonly string[]; elegido?: string } = {},
): Promise<void> {
  // Seen from the pot. The mueve value given to the dialog is the reverse, as a deposit comes out
  // of the drawer or another source and a withdrawal goes back there.
  const entra = direccion === 'deposito'
  // Spares the user a form that can't be completed. It doesn't replace the check on booking:
  // moverAhorro refuses by itself what the pot doesn't have.
  if (!entra && !hayPara(ahorro, 'retirar')) return
  // A chosen subgroup that isn't among the names falls back to the general one. Only a withdrawal
  // has a cap; a deposit may be of any size.
  const hecho = await pedirDinero({
    titulo: entra ? `Depositar en ${ahorro.nombre}` : `Retirar de ${ahorro.nombre}`,
    subtitulo: `Ahorrado ${formatearDinero(saldoDe(ahorro))}`,
    etiqueta: entra ? 'Depositar' : 'Retirar',
    mueve: entra ? 'sale' : 'entra',
    grupos: {
      etiqueta: 'Anotar en',
      general: entra ? 'Depósitos (general)' : 'Retiros (general)',
      nombres,
      elegido: nombres.includes(elegido) ? elegido : '',
    },
    tope: entra ? undefined : () => alcance(ahorro),
    conComprobante: true,
    yaGuardado: yaMovido,
    // Answers false when the permission wasn't given, and then nothing was booked. A failure in
    // moverAhorro is thrown instead, so it can't be taken for a refusal.
    async guardar(dinero) {
      const permiso = await pedirPermisoAhorro(
        ahorro.nombre,
        `${entra ? '+' : '-'}${formatearDinero(dinero.monto)}`,
      )
      if (permiso) await moverAhorro(ahorro, direccion, dinero, permiso)
      return permiso !== undefined
    },
  })
  if (hecho) avisarHecho(entra ? 'Depósito registrado' : 'Retiro registrado')
}

/**
 * Has neither a balance check nor a cap, since interest only adds money and takes it from no other
 * place.
 */
export async function rendimiento(ahorro: Ahorro): Promise<void> {
  const hecho = await pedirDinero({
    titulo: `Rendimiento de ${ahorro.nombre}`,
    subtitulo: 'Intereses que generó el ahorro. No sale de Caja, Banco ni de tu bolsa.',
    etiqueta: 'Registrar',
    conComprobante: true,
    yaGuardado: yaMovido,
    async guardar(dinero) {
      const permiso = await pedirPermisoAhorro(ahorro.nombre, `Rendimiento ${formatearDinero(dinero.monto)}`)
      if (permiso) await registrarRendimiento(ahorro, dinero, permiso)
      return permiso !== undefined
    },
  })
  if (hecho) avisarHecho('Rendimiento registrado')
}

export async function transferir(ahorro: Ahorro): Promise<void> {
  if (!hayPara(ahorro, 'transferir')) return
  // Someone else's private pot is left out as a destination, or the choice would reveal its name
  // and balance.
  const otros = obtenerAhorros().activos.filter(uno => uno.idUuid !== ahorro.idUuid && seVe(uno))
  if (!otros.length) return mostrarAviso('Ahorros', 'Crea otro ahorro para poder transferir')
  const destino = await elegirOpcion(
    '¿A qué ahorro va?',
    otros.map(uno => ({
      valor: uno,
      etiqueta: uno.nombre,
      detalle: `Ahorrado ${formatearDinero(uno.saldo)}`,
      icono: 'savings_outlined',
    })),
  )
  if (!destino) return
  const hecho = await pedirDinero({
    titulo: `Transferir de ${ahorro.nombre}`,
    subtitulo: `Va a ${destino.nombre} · Ahorrado ${formatearDinero(saldoDe(ahorro))}`,
    etiqueta: 'Transferir',
    // The cap is the source pot's balance; what the destination holds sets no limit.
    tope: () => alcance(ahorro),
    yaGuardado: yaMovido,
    async guardar(dinero) {
      const permiso = await pedirPermisoAhorro(
        ahorro.nombre,
        `${formatearDinero(dinero.monto)} a ${destino.nombre}`,
      )
      if (permiso) await transferirAhorro(ahorro, destino, dinero, permiso)
      return permiso !== undefined
    },
  })
  if (hecho) avisarHecho('Transferencia registrada')
}

export async function pagarDeuda(ahorro: Ahorro): Promise<void> {
  if (!hayPara(ahorro, 'pagar')) return
  // Suppliers and other creditors can both be owed money, so both lists are awaited before the
  // debts are read. Otherwise a list still loading could pass for having no debts.
  await Promise.all([buscar('ListaProveedores').carga, obtenerAcreedores().carga])
  const deudas = () => leerTitulares().filter(({ deuda }) => deuda > 0.009)
  if (!deudas().length) return mostrarAviso('Ahorros', 'No tienes deudas pendientes')
  const titular = await elegirRegistro<Titular>({
    titulo: '¿Qué deuda pagas?',
    lista: new ListaFiltrada<Titular>({
      fuente: () => deudas(),
      texto: ({ nombre, telefono }) => [nombre, telefono],
      ordenes: { saldo: { etiqueta: 'Mayor saldo', por: ({ deuda }) => deuda, descendente: true } },
    }),
    nombre: ({ nombre }) => nombre,
    dibujar: titular => (
      <FilaLista
        icono={titular.esProveedor ? 'local_shipping_outlined' : 'person_outline'}
        titulo={titular.nombre}
        datos={[tipoTitular(titular)]}
        cifra={formatearDinero(titular.deuda)}
      />
    ),
  })
  if (!titular) return
  // Reads the holder again on each call, and falls back to the one chosen if it is no longer
  // found.
  const actual = () => titularPorUuid(titular.idUuid) ?? titular
  const guardar = async (dinero: DineroAnotado) => {
    const { nombre, deuda } = actual()
    const deAhorro = await pedirPermisoAhorro(ahorro.nombre, `Pagar ${formatearDinero(dinero.monto)}`)
    // Asked only after the pot's permission was given; if that is refused, this is undefined too
    // and nothing is booked. It is given the debt before and after: paying 200 of 250 passes 250
    // and 50.
    const deDeuda = deAhorro && (await pedirPermisoDeuda(nombre, deuda, deuda - dinero.monto))
    if (deDeuda) await pagarDeudaConAhorro(ahorro, actual(), dinero, [deAhorro, deDeuda])
    return deDeuda !== undefined
  }
  const hecho = await pedirDinero({
    titulo: `Pagar deuda con ${ahorro.nombre}`,
    subtitulo: `A ${titular.nombre} se deben ${formatearDinero(titular.deuda)} · Ahorrado ${formatearDinero(saldoDe(ahorro))}`,
    etiqueta: 'Pagar',
    ayuda: 'El abono aparece en Deudas con fuente «Ahorro». Para anularlo hazlo desde Ahorros.',
    inicial: Math.min(titular.deuda, saldoDe(ahorro)),
    // The lower of the two limits wins, with the message that fits it. Owing 250 with 300 saved
    // caps at 250 because no more is owed; owing 400 caps at the 300 in the pot. Where both are
    // equal, the pot's message is used.
    tope: () => {
      const { deuda } = actual()
      return deuda < saldoDe(ahorro)
        ? { monto: deuda, mensaje: `Solo se deben ${formatearDinero(deuda)}` }
        : alcance(ahorro)
    },
    yaGuardado: yaMovido,
    guardar,
  })
  if (hecho) avisarHecho('Pago registrado en Deudas')
}
