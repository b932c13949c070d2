import { observer } from 'mobx-react-lite'
import { tienePermiso } from '#nav/access/permisos'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo, elegirOpcion } from '#ui/dialogs/dialogos'
import { CampoFecha } from '#ui/fields/CampoFecha'
import { Desplegable } from '#ui/fields/Desplegable'
import { Interruptor } from '#ui/fields/Interruptor'
import { Par } from '#ui/fields/Par'
import { Campo } from '#ui/forms/Campo'
import { Formulario } from '#ui/forms/Formulario'
import { formatearDinero, leerDinero } from '#ui/text/formato'
import { leerTitulares, obtenerAcreedores, titularPorUuid } from '../debts/ListaAcreedores'
import { type DineroAnotado, pedirDinero } from '../dialogoDinero'
import { pedirPermisoDeuda } from '../moverDeuda'
import { type Ahorro, obtenerAhorros, pedirPermisoAhorro } from './ListaAhorros'
import {
  moverAhorro,
  pagarDeudaConAhorro,
  registrarRendimiento,
  transferirAhorro,
  yaMovido,
} from './moverAhorro'

const yo = () => buscar('EstadoSesion').usuarioActual.usuario

export const seVe = ({ privado, dueno }: Ahorro) =>
  !privado || dueno === yo() || tienePermiso('acc.ahorros.ver_privados')

export const puedeMutarAhorros = (): boolean => tienePermiso('acc.ahorros.mutar')

type Frecuencia = Ahorro['frecuencia']
const FRECUENCIAS: readonly { valor: Frecuencia; etiqueta: string }[] = [
  { valor: '', etiqueta: 'Nunca' },
  { valor: 'SEMANAL', etiqueta: 'Cada semana' },
  { valor: 'QUINCENAL', etiqueta: 'Cada quincena' },
  { valor: 'MENSUAL', etiqueta: 'Cada mes' },
]
const SEMANA = ['Lunes', 'Martes', 'Miércoles', 'Jueves', 'Viernes', 'Sábado', 'Domingo']
const dias = (cuantos: number, etiqueta: (dia: number) => string) =>
  Array.from({ length: cuantos }, (_, i) => ({ valor: i + 1, etiqueta: etiqueta(i + 1) }))

/** On which days one can be told to save, and what the field is called. */
const DIAS: Record<Exclude<Frecuencia, ''>, { etiqueta: string; opciones: ReturnType<typeof dias> }> = {
  SEMANAL: { etiqueta: 'Día', opciones: dias(7, dia => SEMANA[dia - 1]!) },
  QUINCENAL: { etiqueta: 'Días', opciones: dias(15, dia => `${dia} y ${dia + 15}`) },
  MENSUAL: { etiqueta: 'Día del mes', opciones: dias(31, String) },
}

/** "Cada lunes", "Días 5 y 20" */
export function textoRecordatorio({ frecuencia, diaRecordatorio: dia }: Ahorro): string {
  if (!frecuencia) return ''
  if (frecuencia === 'SEMANAL') return `Cada ${(SEMANA[dia - 1] ?? SEMANA[0]!).toLowerCase()}`
  return frecuencia === 'QUINCENAL' ? `Días ${dia} y ${dia + 15}` : `Cada mes, día ${dia}`
}

/** A goal is reached half a cent early. */
export const faltaPara = ({ meta, saldo }: Ahorro): string | false =>
  meta > 0 && (saldo >= meta - 0.005 ? 'Meta cumplida' : `Faltan ${formatearDinero(meta - saldo)}`)

interface Datos {
  nombre: string
  notas: string
  meta: string
  metaFecha: Date | undefined
  frecuencia: Frecuencia
  diaRecordatorio: number
  montoRecordatorio: string
  privado: boolean
}

const enTexto = (monto = 0) => (monto ? monto.toFixed(2) : '')

const DialogoAhorro = observer(
  ({ ahorro, cerrar }: { ahorro?: Ahorro; cerrar: (guardado?: Ahorro) => void }) => {
    const de = useControlador('FormularioAhorro', () => {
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
        revisar({ meta, montoRecordatorio }) {
          const mal = { mensaje: 'Escribe un importe, como 1,500' }
          if (meta && leerDinero(meta) === undefined) return { campo: 'meta', ...mal }
          if (montoRecordatorio && leerDinero(montoRecordatorio) === undefined)
            return { campo: 'montoRecordatorio', ...mal }
          return undefined
        },
        async guardar({ meta, montoRecordatorio, metaFecha, ...datos }, nuevo) {
          if (!(await pedirPermisoAhorro(datos.nombre, ahorro ? 'Cambiar ahorro' : 'Nuevo ahorro')))
            return undefined
          const { idUuid = nuevo, saldo = 0, dueno = yo() } = ahorro ?? {}
          const juntar = leerDinero(meta) ?? 0
          const guardado: Ahorro = {
            ...datos,
            idUuid,
            saldo,
            dueno,
            meta: juntar,
            // A day without a goal means nothing.
            metaFecha: juntar > 0 ? metaFecha : undefined,
            montoRecordatorio: datos.frecuencia ? (leerDinero(montoRecordatorio) ?? 0) : 0,
          }
          return obtenerAhorros().guardar(guardado, ahorro)
        },
      })
    })
    const { frecuencia, diaRecordatorio, metaFecha, privado } = de.datos
    const elegirFrecuencia = (nueva: Frecuencia) => {
      de.cambiar('frecuencia', nueva)
      if (nueva) de.cambiar('diaRecordatorio', Math.min(diaRecordatorio, DIAS[nueva].opciones.length))
    }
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
            valor={metaFecha}
            opcional
            alCambiar={dia => de.cambiar('metaFecha', dia)}
          />
        </Par>
        <Desplegable
          etiqueta="Guardar algo"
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
            <Campo de={de} campo="montoRecordatorio" etiqueta="Cuánto (opcional)" tipo="dinero" />
          </Par>
        )}
      </DialogoFormulario>
    )
  },
)

export const abrirAhorro = (ahorro?: Ahorro): Promise<Ahorro | undefined> =>
  abrirDialogo<Ahorro>(cerrar => <DialogoAhorro ahorro={ahorro} cerrar={cerrar} />, 'ahorro')

const saldoDe = ({ idUuid }: Ahorro) => obtenerAhorros().porUuid(idUuid)?.saldo ?? 0
const alcance = (ahorro: Ahorro) => ({
  monto: saldoDe(ahorro),
  mensaje: `No alcanza: el ahorro tiene ${formatearDinero(saldoDe(ahorro))}`,
})
const hayPara = (ahorro: Ahorro, que: string): boolean => {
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
  const entra = direccion === 'deposito'
  if (!entra && !hayPara(ahorro, 'retirar')) return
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
    titulo: `De ${ahorro.nombre} a ${destino.nombre}`,
    subtitulo: `Ahorrado ${formatearDinero(saldoDe(ahorro))}`,
    etiqueta: 'Transferir',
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
  await Promise.all([buscar('ListaProveedores').carga, obtenerAcreedores().carga])
  const deudas = leerTitulares()
    .filter(({ deuda }) => deuda > 0.009)
    .sort((a, b) => b.deuda - a.deuda)
  if (!deudas.length) return mostrarAviso('Ahorros', 'No tienes deudas pendientes')
  const titular = await elegirOpcion(
    '¿Qué deuda pagas?',
    deudas.map(uno => ({
      valor: uno,
      etiqueta: uno.nombre,
      detalle: `${uno.esProveedor ? 'Proveedor' : 'Otro'} · debes ${formatearDinero(uno.deuda)}`,
      icono: uno.esProveedor ? 'local_shipping_outlined' : 'person_outline',
    })),
  )
  if (!titular) return
  const actual = () => titularPorUuid(titular.idUuid) ?? titular
  const guardar = async (dinero: DineroAnotado) => {
    const { nombre, deuda } = actual()
    const deAhorro = await pedirPermisoAhorro(ahorro.nombre, `Pagar ${formatearDinero(dinero.monto)}`)
    const deDeuda = deAhorro && (await pedirPermisoDeuda(nombre, deuda, deuda - dinero.monto))
    if (deDeuda) await pagarDeudaConAhorro(ahorro, actual(), dinero, [deAhorro, deDeuda])
    return deDeuda !== undefined
  }
  const hecho = await pedirDinero({
    titulo: `Pagar deuda con ${ahorro.nombre}`,
    subtitulo: `A ${titular.nombre} se deben ${formatearDinero(titular.deuda)} · Ahorrado ${formatearDinero(saldoDe(ahorro))}`,
    etiqueta: 'Pagar',
    inicial: Math.min(titular.deuda, saldoDe(ahorro)),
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
