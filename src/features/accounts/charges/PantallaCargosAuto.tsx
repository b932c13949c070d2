import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { nombreVisible } from '#business/customer/textosCliente'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar, ingresarTexto } from '#ui/dialogs/dialogos'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { fechaConAnio, fechaIso, formatearDinero } from '#ui/text/formato'
import { leerCargoCapturado } from '../tape/leerCargo'
import {
  type CargoAuto,
  cobrarFecha,
  obtenerCargosAuto,
  proximoCargo,
  sigue,
  textoFrecuencia,
} from './ListaCargosAuto'

const clienteDe = ({ cliente }: CargoAuto) => {
  const suyo = buscar('ListaClientes').porUuid(cliente)
  return suyo ? nombreVisible(suyo) : 'Cliente'
}

const permiso = (cargo: CargoAuto, cambio: string) =>
  pedirPermiso('acc.ventas.ajustar_saldo', {
    titulo: 'Cargo automático',
    lineas: [clienteDe(cargo), `${formatearDinero(cargo.monto)} ${cargo.concepto}`, cambio],
  })

async function cobrarYa(cargo: CargoAuto): Promise<void> {
  const fecha = await proximoCargo(cargo)
  if (!fecha) return mostrarAviso('Cargos automáticos', 'Ya no tiene fechas por cobrar')
  const cuando = fechaConAnio(fecha)
  const acepta = await confirmar(
    'Cobrar por adelantado',
    `Se anota hoy el cargo del ${cuando} de ${clienteDe(cargo)}. Ese día ya no se cobrará.`,
    { confirmar: 'Cobrar ya' },
  )
  if (!acepta) return
  await cobrarFecha(cargo, fecha)
  avisarHecho(`Cargo del ${cuando} anotado`)
}

async function saltar(cargo: CargoAuto): Promise<void> {
  const fecha = await proximoCargo(cargo)
  if (!fecha || !(await permiso(cargo, `Saltar el ${fechaConAnio(fecha)}`))) return
  await obtenerCargosAuto().guardar(
    { ...cargo, saltados: `${cargo.saltados} ${fechaIso(fecha)}`.trim() },
    cargo,
  )
  avisarHecho(`El ${fechaConAnio(fecha)} no se cobrará`)
}

async function editar(cargo: CargoAuto): Promise<void> {
  const captura = await ingresarTexto({
    titulo: 'Monto y concepto desde el próximo cargo',
    inicial: cargo.captura,
    validar: texto =>
      (leerCargoCapturado(texto)?.monto ?? 0) > 0 ? undefined : 'Escribe monto y concepto, ej. 300 renta',
  })
  const leido = captura && leerCargoCapturado(captura)
  if (!leido || !(await permiso(cargo, `Ahora ${formatearDinero(leido.monto)} ${leido.concepto}`))) return
  const { monto, concepto, texto } = leido
  await obtenerCargosAuto().guardar({ ...cargo, monto, concepto, captura: texto }, cargo)
}

async function cancelar(cargo: CargoAuto): Promise<void> {
  const acepta = await confirmar(
    'Cancelar cargo automático',
    `«${cargo.concepto || cargo.captura}» de ${clienteDe(cargo)} ya no se cobrará. Lo que ya se anotó se sigue debiendo.`,
    { confirmar: 'Cancelar cargo', cancelar: 'Dejarlo', destructiva: true },
  )
  if (acepta && (await permiso(cargo, 'Cancelar')))
    await obtenerCargosAuto().guardar({ ...cargo, cancelado: true }, cargo)
}

const acciones = (cargo: CargoAuto) =>
  cargo.cancelado
    ? []
    : [
        { icono: 'bolt_outlined', etiqueta: 'Cobrar ya el próximo', alPresionar: () => cobrarYa(cargo) },
        { icono: 'skip_next_outlined', etiqueta: 'Saltar el próximo', alPresionar: () => saltar(cargo) },
        { icono: 'edit_outlined', etiqueta: 'Cambiar monto y concepto', alPresionar: () => editar(cargo) },
        { icono: 'event_busy_outlined', etiqueta: 'Cancelar', alPresionar: () => cancelar(cargo) },
      ]

/** The next date follows from what stands on the tape, so it is asked again whenever the charge changes. */
const Cargo = observer(({ cargo }: { cargo: CargoAuto }) => {
  const [proximo, setProximo] = useState<Date>()
  const { deudaCliente } = buscar('ListaClientes').porUuid(cargo.cliente) ?? {}
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new line on the tape changes what he owes
  useEffect(() => {
    let vivo = true
    void proximoCargo(cargo).then(fecha => vivo && setProximo(fecha))
    return () => {
      vivo = false
    }
  }, [cargo, deudaCliente])
  return (
    <FilaLista
      icono="event_repeat_outlined"
      titulo={clienteDe(cargo)}
      datos={[cargo.concepto, cargo.grupo, textoFrecuencia(cargo)]}
      cifra={formatearDinero(cargo.monto)}
      estado={cargo.cancelado ? 'Cancelado' : proximo ? `Próximo ${fechaConAnio(proximo)}` : 'Terminado'}
      anulada={cargo.cancelado}
      menu={acciones(cargo)}
    />
  )
})

/** A month has a little more than four weeks. */
const alMes = ({ monto, frecuencia }: CargoAuto) => (frecuencia === 'SEMANAL' ? (monto * 52) / 12 : monto)

/** What is charged by itself, and what it brings in a month. */
export default observer(function PantallaCargosAuto() {
  const [lista] = useState(
    () =>
      new ListaFiltrada<CargoAuto>({
        fuente: obtenerCargosAuto,
        texto: cargo => [clienteDe(cargo), cargo.concepto, cargo.grupo],
        ordenes: { cliente: { etiqueta: 'Cliente', por: clienteDe } },
        filtros: [
          { clave: 'activos', etiqueta: 'Activos', pasa: ({ cancelado }) => !cancelado },
          { clave: 'cancelados', etiqueta: 'Cancelados', pasa: ({ cancelado }) => cancelado },
        ],
      }),
  )
  return (
    <PaginaLista
      lista={lista}
      titulo="Cargos automáticos"
      icono="event_repeat_outlined"
      registros={['cargo', 'cargos']}
      pista="Buscar cliente o concepto"
      nombre={cargo => `${clienteDe(cargo)} ${cargo.concepto}`}
      dibujar={cargo => <Cargo cargo={cargo} />}
      alAbrir={({ cliente, grupo }) =>
        void abrirRuta('/cobranza/cinta', { consulta: { id: cliente, grupo } })
      }
      pie={cargos =>
        `Mensual estimado ${formatearDinero(cargos.filter(sigue).reduce((suma, cargo) => suma + alMes(cargo), 0))}`
      }
      vacio={{
        titulo: 'Sin cargos automáticos',
        mensaje: 'Se crean desde la cinta de un cliente: abre un subgrupo y elige «Cargo automático».',
      }}
    />
  )
})
