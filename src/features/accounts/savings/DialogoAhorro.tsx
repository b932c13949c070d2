/*
 * Lets the user create a savings pot or change one, and puts a pot's reminder into words for other
 * screens. The form holds amounts as text; on saving it asks for permission, turns them into
 * numbers and hands the whole pot to the list of pots. The chosen frequency decides which reminder
 * days are on offer, so day and frequency have to change together. The dialog's promise brings the
 * saved pot, or nothing.
 */
import { observer } from 'mobx-react-lite'
import { useControlador } from '#nav/routes/pagina'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { CampoFecha } from '#ui/fields/CampoFecha'
import { Desplegable } from '#ui/fields/Desplegable'
import { Interruptor } from '#ui/fields/Interruptor'
import { Par } from '#ui/fields/Par'
import { Campo } from '#ui/forms/Campo'
import { Formulario } from '#ui/forms/Formulario'
import { DIAS_SEMANA } from '#ui/text/diasSemana'
import { formatearDinero, leerDinero } from '#ui/text/formato'
import { type Ahorro, obtenerAhorros, pedirPermisoAhorro, quienAparta } from './ListaAhorros'

type Frecuencia = Ahorro['frecuencia']
const FRECUENCIAS: readonly { valor: Frecuencia; etiqueta: string }[] = [
  { valor: '', etiqueta: 'Nunca' },
  { valor: 'SEMANAL', etiqueta: 'Cada semana' },
  { valor: 'QUINCENAL', etiqueta: 'Cada quincena' },
  { valor: 'MENSUAL', etiqueta: 'Cada mes' },
]
/**
 * Values count from 1, so the length of a list is also its highest day: `elegirFrecuencia` relies
 * on that.
 */
const dias = (cuantos: number, etiqueta: (dia: number) => string) =>
  Array.from({ length: cuantos }, (_, i) => ({ valor: i + 1, etiqueta: etiqueta(i + 1) }))

/** On which days one can be told to save, and what the field is called. */
const DIAS: Record<Exclude<Frecuencia, ''>, { etiqueta: string; opciones: ReturnType<typeof dias> }> = {
  SEMANAL: { etiqueta: 'Día', opciones: dias(7, dia => DIAS_SEMANA[dia - 1]!) },
  QUINCENAL: { etiqueta: 'Días', opciones: dias(15, dia => `${dia} y ${dia + 15}`) },
  MENSUAL: { etiqueta: 'Día del mes', opciones: dias(31, String) },
}

/** "Cada lunes", "Días 5 y 20" */
function cuandoRecuerda({ frecuencia, diaRecordatorio: dia }: Ahorro): string {
  // Days count from 1 and the array from 0: day 1 reads index 0. A day outside the week, such as
  // 0, falls back to the first weekday.
  if (frecuencia === 'SEMANAL') return `Cada ${(DIAS_SEMANA[dia - 1] ?? DIAS_SEMANA[0]!).toLowerCase()}`
  // The second day is 15 after the first, so 5 gives "Días 5 y 20". Whatever is neither weekly nor
  // fortnightly is worded as monthly, even an empty frequency.
  return frecuencia === 'QUINCENAL' ? `Días ${dia} y ${dia + 15}` : `Cada mes, día ${dia}`
}

/** When its owner is told to save, and how much; empty for never. */
export function textoRecordatorio(ahorro: Ahorro): string {
  const { frecuencia, montoRecordatorio: monto } = ahorro
  // Has to come before `cuandoRecuerda`, which would call an empty frequency monthly.
  if (!frecuencia) return ''
  return `Recordatorio: ${cuandoRecuerda(ahorro)}${monto > 0 ? ` (${formatearDinero(monto)})` : ''}`
}

/**
 * What is being typed. Amounts stay text, so that one that can't be read remains in its field and
 * can be reported there.
 */
interface Datos {
  nombre: string
  notas: string
  meta: string
  metaFecha: Date | undefined
  frecuencia: Frecuencia
  /**
   * Its range follows `frecuencia`: 1 to 7 weekly, 1 to 15 fortnightly, 1 to 31 monthly.
   */
  diaRecordatorio: number
  montoRecordatorio: string
  privado: boolean
}

const MS_DIA = 86_400_000
/**
 * 0 and undefined both give an empty field, which `guardar` reads back as 0; 1500 gives "1500.00".
 */
const enTexto = (monto = 0) => (monto ? monto.toFixed(2) : '')

/**
 * With `ahorro` the form edits that pot, and `guardar` carries over its identity, balance and
 * owner; without it a new pot is made.
 */
function nuevoFormularioAhorro(ahorro?: Ahorro) {
  // A stored day of 0 is in none of the lists of days, so `||` turns it into 1, where `??` would
  // keep it.
  const inicial: Datos = {
    nombre: ahorro?.nombre ?? '',
    notas: ahorro?.notas ?? '',
    meta: enTexto(ahorro?.meta),
    metaFecha: ahorro?.metaFecha,
    frecuencia: ahorro?.frecuencia ?? '',
    diaRecordatorio: ahorro?.diaRecordatorio || 1,
    montoRecordatorio: enTexto(ahorro?.montoRecordatorio),
    privado: ahorro?.privado ?? false,
  }
  return new Formulario<Datos, Ahorro>(inicial, {
    campos: {
      nombre: { etiqueta: 'Nombre', obligatorio: 'Escribe el nombre del ahorro' },
    },
    // Both amounts may be left empty. The comparison is with undefined, so an amount that reads as
    // 0 is no error.
    revisar({ meta, montoRecordatorio }) {
      const mal = { mensaje: 'Escribe un importe, como 1,500' }
      if (meta && leerDinero(meta) === undefined) return { campo: 'meta', ...mal }
      if (montoRecordatorio && leerDinero(montoRecordatorio) === undefined)
        return { campo: 'montoRecordatorio', ...mal }
      return undefined
    },
    async guardar({ meta, montoRecordatorio, metaFecha, ...datos }, nuevo) {
      // Asked under the name as just typed. A refusal returns undefined before anything is saved.
      if (!(await pedirPermisoAhorro(datos.nombre, ahorro ? 'Cambiar ahorro' : 'Nuevo ahorro')))
        return undefined
      // `nuevo` becomes the identity of a new pot only, which starts at 0; an existing one keeps
      // its own.
      const { idUuid = nuevo, saldo = 0 } = ahorro ?? {}
      // Someone else's edit doesn't make the pot his: only a new one gets the current user as its
      // owner.
      const { dueno, nombreDueno } = ahorro ?? quienAparta()
      const juntar = leerDinero(meta) ?? 0
      // Without a frequency the amount of the reminder becomes 0, whatever was typed; the day is
      // kept.
      const guardado: Ahorro = {
        ...datos,
        idUuid,
        saldo,
        oculto: false,
        dueno,
        nombreDueno,
        meta: juntar,
        // A day without a goal means nothing.
        metaFecha: juntar > 0 ? metaFecha : undefined,
        montoRecordatorio: datos.frecuencia ? (leerDinero(montoRecordatorio) ?? 0) : 0,
      }
      // The second argument is the pot as it was before the edit, undefined for a new one.
      return obtenerAhorros().guardar(guardado, ahorro)
    },
  })
}

const DialogoAhorro = observer(
  ({ ahorro, cerrar }: { ahorro?: Ahorro; cerrar: (guardado?: Ahorro) => void }) => {
    const de = useControlador('FormularioAhorro', () => nuevoFormularioAhorro(ahorro))
    const { frecuencia, diaRecordatorio, metaFecha, privado } = de.datos
    const elegirFrecuencia = (nueva: Frecuencia) => {
      de.cambiar('frecuencia', nueva)
      // A day beyond the new list would match no option: 31 becomes 15 for fortnightly and 7 for
      // weekly. Going back to monthly doesn't restore it. "Nunca" leaves the day alone.
      if (nueva) de.cambiar('diaRecordatorio', Math.min(diaRecordatorio, DIAS[nueva].opciones.length))
    }
    // Day and amount are drawn only with a frequency, because `DIAS` has no entry for the empty
    // one. The date field proposes 90 days from now.
    return (
      <DialogoFormulario
        de={de}
        titulo={ahorro ? 'Editar ahorro' : 'Nuevo ahorro'}
        icono="savings_outlined"
        etiqueta={ahorro ? 'Guardar' : 'Crear'}
        cerrar={cerrar}
      >
        <Campo
          de={de}
          campo="nombre"
          etiqueta="Nombre"
          pista="Ej. Aguinaldo, Camioneta, Emergencias"
          requerido
          autoFocus={!ahorro}
        />
        <Campo de={de} campo="notas" etiqueta="Notas (opcional)" />
        <Interruptor
          etiqueta="Privado"
          detalle="Solo tú (y quien tenga permiso) lo ve"
          valor={privado}
          alCambiar={nuevo => de.cambiar('privado', nuevo)}
        />
        <Par>
          <Campo de={de} campo="meta" etiqueta="Meta: juntar" tipo="dinero" />
          <CampoFecha
            etiqueta="Para el día"
            titulo="Fecha para juntar la meta"
            valor={metaFecha}
            propuesta={new Date(Date.now() + 90 * MS_DIA)}
            opcional
            alCambiar={dia => de.cambiar('metaFecha', dia)}
          />
        </Par>
        <Desplegable
          etiqueta="Recordarme guardar"
          valor={frecuencia}
          opciones={FRECUENCIAS}
          alCambiar={elegirFrecuencia}
        />
        {frecuencia && (
          <Par>
            <Desplegable
              etiqueta={DIAS[frecuencia].etiqueta}
              valor={diaRecordatorio}
              opciones={DIAS[frecuencia].opciones}
              alCambiar={dia => de.cambiar('diaRecordatorio', dia)}
            />
            <Campo de={de} campo="montoRecordatorio" etiqueta="Cuánto guardar (opcional)" tipo="dinero" />
          </Par>
        )}
      </DialogoFormulario>
    )
  },
)

export const abrirAhorro = (ahorro?: Ahorro): Promise<Ahorro | undefined> =>
  abrirDialogo<Ahorro>(cerrar => <DialogoAhorro ahorro={ahorro} cerrar={cerrar} />, 'ahorro')
