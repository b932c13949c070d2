/*
 * Stores appointments, decides who may change them, and translates their place and contact for
 * display. `COLUMNAS` defines both the `Cita` type and how rows are read and written. Changes and
 * deletions pass through `exigir` before the base class builds the operation, so permission is
 * checked against what is stored. The helpers at the end work on single appointments and keep no
 * state.
 */
import { nombreVisible } from '#business/customer/textosCliente'
import { columna, describir, enEntrada, type RegistroDe } from '#data/records/columna'
import type { ParteOperacion } from '#data/records/Registros'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { buscar, obtener } from '#registry'
import type { Lugar } from '#ui/maps/lugar'
import { exigirSuyo, puedeCambiar } from './exigirSuyo'
import { COLUMNAS_FIJADA, fijadaAhora } from './yaLoSabe'

declare module '#registry' {
  interface Servicios {
    ListaCitas: ListaCitas
  }
}

const COLUMNAS = {
  titulo: columna.texto(),
  notas: columna.texto(),
  inicio: columna.fecha('inicia_en'),
  duracionMinutos: columna.numeroUsual(60, 'duracion_minutos'),
  estado: columna.opcion(['PENDIENTE', 'COMPLETADA', 'CANCELADA']),
  cliente: columna.referencia('id_cliente'),
  latitud: columna.numeroOpcional(),
  longitud: columna.numeroOpcional(),
  direccion: columna.texto('direccion_texto'),
  ...enEntrada({
    proveedor: columna.referencia('id_proveedor'),
    hoja: columna.referencia('id_servicio'),
    /** Whom it is for; empty: everybody. */
    persona: columna.referencia('id_usuario'),
    creador: columna.referencia('id_usuario_creador'),
    /** 0: no reminder before it starts. */
    recordarMinutosAntes: columna.numeroUsual(60, 'recordar_minutos_antes'),
    avisarUnDiaAntes: columna.siUsual('avisar_un_dia_antes'),
    ...COLUMNAS_FIJADA,
  }),
}

/** An appointment with a customer, a supplier or nobody in particular. */
export type Cita = RegistroDe<typeof COLUMNAS>

export const puedeCambiarCita = (cita: Cita): boolean => puedeCambiar(cita, 'pag.crm.agenda.equipo')

export class ListaCitas extends RegistrosNube<Cita> {
  constructor() {
    super({
      tabla: 'crm_agenda',
      aparte: 'crm.cita',
      tipo: 'cita',
      titulo: 'Cita',
      nombre: ({ titulo }) => titulo,
      ...describir(COLUMNAS),
      sinNumero: true,
      claves: { cliente: ({ cliente }) => [cliente] },
    })
  }

  /**
   * Moving an appointment or altering its reminders also merges in the fields from `fijadaAhora`;
   * a change of title or notes alone leaves the start and reminder settings out of it.
   */
  override cambio(cita: Cita, vista?: Cita): ParteOperacion | undefined {
    this.exigir([cita])
    // The version that the caller saw takes precedence over the stored one as the basis for
    // comparison. A new appointment has neither, so it doesn't count as moved.
    const antes = vista ?? this.porUuid(cita.idUuid)
    // Dates are compared as numbers because two Date objects for the same moment are still
    // different objects.
    const movida =
      antes &&
      (Number(antes.inicio) !== Number(cita.inicio) ||
        antes.recordarMinutosAntes !== cita.recordarMinutosAntes ||
        antes.avisarUnDiaAntes !== cita.avisarUnDiaAntes)
    return super.cambio(movida ? { ...cita, ...fijadaAhora() } : cita, vista)
  }

  override baja(citas: readonly Cita[]): ParteOperacion {
    this.exigir(citas)
    return super.baja(citas)
  }

  /**
   * Judges the stored record, not the one passed in, so naming another person in the edited copy
   * doesn't change the outcome. What isn't stored yet passes.
   */
  private exigir(citas: readonly Cita[]) {
    for (const { idUuid } of citas) {
      const guardada = this.porUuid(idUuid)
      if (guardada && !puedeCambiarCita(guardada)) exigirSuyo(guardada.persona, 'pag.crm.agenda.equipo')
    }
  }
}

export const obtenerListaCitas = (): ListaCitas => obtener('ListaCitas', () => new ListaCitas())

/**
 * Latitude 0 with longitude 0 counts as no place, but 0 with -78.5 is one, since a single zero is
 * a real coordinate.
 */
type ConLugar = Pick<Cita, 'latitud' | 'longitud' | 'direccion'>

/** Rows without a place may have zeros in its stead. */
export const lugarDe = ({ latitud, longitud, direccion }: ConLugar): Lugar | undefined =>
  latitud !== undefined && longitud !== undefined && (latitud || longitud)
    ? { latitud, longitud, etiqueta: direccion }
    : undefined

/**
 * No place gives undefined coordinates and an empty address, so spreading the result over an
 * appointment clears an earlier place.
 */
export const enColumnas = (lugar: Lugar | undefined): ConLugar => ({
  latitud: lugar?.latitud,
  longitud: lugar?.longitud,
  direccion: lugar?.etiqueta ?? '',
})

/** With whom it is; empty for nobody. */
export function contactoDe({ cliente, proveedor }: Pick<Cita, 'cliente' | 'proveedor'>): string {
  // The customer comes first if both are set. A contact whose record isn't found still gets a
  // generic word, so that empty keeps meaning nobody.
  if (cliente) {
    const suyo = buscar('ListaClientes').guardado(cliente)
    return suyo ? nombreVisible(suyo) : 'Cliente'
  }
  if (!proveedor) return ''
  const suyo = buscar('ListaProveedores').porUuid(proveedor)
  return suyo ? `Proveedor: ${suyo.nombre}` : 'Proveedor'
}
