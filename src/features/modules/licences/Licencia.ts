import { nombreVisible } from '#business/customer/textosCliente'
import { inicioDelDia, sumarDias } from '#data/database/tiempo'
import { leerFechaFlexible } from '#data/database/valores'
import { columna, enEntrada, type RegistroDe } from '#data/records/columna'
import { buscar } from '#registry'
import { fechaIso } from '#ui/text/formato'

/** A day of the calendar, the same in every time zone. */
const dia = (nombre: string) => ({
  nombre,
  leer: leerFechaFlexible,
  escribir: (fecha?: Date) => (fecha ? fechaIso(fecha) : null),
})

const COLUMNAS_ASIENTO = {
  persona: columna.texto('nombre_persona'),
  equipo: columna.texto('nombre_equipo'),
  usuario: columna.texto('usuario_equipo'),
}

export const COLUMNAS_LICENCIA = {
  tipo: columna.clave('OTRO'),
  /** What it is, where none of the known kinds fits. */
  tipoOtro: columna.texto('tipo_otro'),
  clave: columna.texto('clave_producto'),
  producto: columna.texto('nombre_producto'),
  /** An account with user and password, for several machines. */
  compartida: columna.siNo('es_compartida'),
  maxAsientos: columna.numeroUsual(1, 'max_asientos'),
  usuarioCuenta: columna.texto('usuario_cuenta'),
  proveedor: columna.texto('proveedor_nombre'),
  proveedorWeb: columna.texto('proveedor_web'),
  proveedorTelefono: columna.texto('proveedor_telefono'),
  compra: dia('fecha_compra'),
  activacion: dia('fecha_activacion'),
  vencimiento: dia('fecha_vencimiento'),
  estado: columna.opcion(['DISPONIBLE', 'EN_USO', 'DESCARTADA']),
  notas: columna.texto(),
  /** Where others have tied it to a customer of the shop; here his name is written. */
  idCliente: columna.referencia('id_cliente'),
  ...enEntrada({
    cliente: columna.texto('cliente_nombre'),
    /** Who has it, on which machine. */
    asientos: columna.lista(COLUMNAS_ASIENTO, 'asignaciones'),
    oculto: columna.siNo(),
  }),
}

/** A key or an account that the shop has bought and sells on. */
export type Licencia = RegistroDe<typeof COLUMNAS_LICENCIA>
export type Asiento = Licencia['asientos'][number]

export const TIPOS_LICENCIA: Readonly<Record<string, string>> = {
  WINDOWS: 'Windows',
  OFFICE: 'Office',
  WINDOWS_365: 'Windows 365',
  KASPERSKY: 'Kaspersky',
  OTRO: 'Otro',
}

export function nombreTipo({ tipo, tipoOtro }: Pick<Licencia, 'tipo' | 'tipoOtro'>): string {
  const clave = tipo.toUpperCase()
  return (clave === 'OTRO' && tipoOtro) || (TIPOS_LICENCIA[clave] ?? tipo)
}

export const tituloLicencia = (licencia: Licencia): string => licencia.producto || nombreTipo(licencia)

export function clienteDe({ cliente, idCliente }: Pick<Licencia, 'cliente' | 'idCliente'>): string {
  const suyo = cliente ? undefined : buscar('ListaClientes').guardado(idCliente)
  return suyo ? nombreVisible(suyo) : cliente
}

const PRONTO = 30

export type Vencimiento = 'vencida' | 'por_vencer' | 'vigente' | 'sin_fecha'

/** Its last day is still one of its own. */
export function vencimientoDe({ vencimiento }: Licencia, hoy: Date): Vencimiento {
  if (!vencimiento) return 'sin_fecha'
  if (vencimiento < inicioDelDia(hoy)) return 'vencida'
  return vencimiento < sumarDias(hoy, PRONTO + 1) ? 'por_vencer' : 'vigente'
}

export type UsoLicencia = 'descartada' | 'en_uso' | 'disponible'

/** It follows from who has it; others may have marked it as used without saying that. */
export function usoDe({ estado, asientos }: Licencia): UsoLicencia {
  if (estado === 'DESCARTADA') return 'descartada'
  return asientos.length || estado === 'EN_USO' ? 'en_uso' : 'disponible'
}

export const textoAsiento = ({ persona, usuario, equipo }: Asiento): string =>
  [persona || usuario, equipo].filter(Boolean).join(' · ')

/** All that whoever gets it needs. */
export function textoCompartir(licencia: Licencia, contrasena: string): string {
  const { clave, compra, vencimiento, usuarioCuenta, proveedor, notas } = licencia
  const renglones: [string, string][] = [
    ['Clave', clave],
    ['Tipo', nombreTipo(licencia)],
    ['Compra', compra ? fechaIso(compra) : ''],
    ['Vence', vencimiento ? fechaIso(vencimiento) : ''],
    ['Usuario', usuarioCuenta],
    ['Contraseña', contrasena.trim()],
    ['Cliente', clienteDe(licencia)],
    ['Proveedor', proveedor],
    ['Notas', notas],
  ]
  return [
    tituloLicencia(licencia),
    ...renglones.flatMap(([que, texto]) => (texto ? `${que}: ${texto}` : [])),
  ].join('\n')
}
