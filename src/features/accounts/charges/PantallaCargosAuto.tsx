import { action, computed, makeObservable, observable } from 'mobx'
import { observer } from 'mobx-react-lite'
import { todosSusNombres } from '#business/customer/textosCliente'
import { llevaCuentas } from '#business/drawer/puedeCobrar'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { contar } from '#ui/lists/NombreRegistros'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { usePantallaAncha } from '#ui/pantalla'
import { fechaDiaMesAnio, formatearDinero } from '#ui/text/formato'
import { AgendaCargos, textoDias } from './AgendaCargos'
import {
  abrirCargo,
  abrirCintaDeCargo,
  accionesCargo,
  clienteDe,
  cobrarYa,
  continuar,
  nombreCargo,
} from './accionesCargo'
import { type CargoAuto, esperaSubgrupo, obtenerCargosAuto, textoFrecuencia } from './ListaCargosAuto'

class ControladorCargos {
  /** His alone (UUID): whoever comes from a tape wants to see that customer's. */
  cliente = ''
  readonly agenda = new AgendaCargos(() => obtenerCargosAuto().todos)
  readonly lista: ListaFiltrada<CargoAuto> = new ListaFiltrada<CargoAuto>({
    // Found, grouped and charged by customer: there once those are known, too.
    fuente: () => {
      const [cargos, clientes] = [obtenerCargosAuto(), buscar('ListaClientes')]
      const cargada = cargos.cargada && clientes.cargada
      const hay = cargada && !this.sinSuyos
      return { todos: hay ? cargos.todos : [], cargada, falla: cargos.falla ?? clientes.falla }
    },
    texto: cargo => [
      clienteDe(cargo),
      todosSusNombres(cargo.cliente),
      nombreCargo(cargo),
      cargo.grupo,
      cargo.monto,
    ],
    textoCon: () => [buscar('ListaClientes').todos],
    ordenes: {
      cliente: { etiqueta: 'Cliente', por: clienteDe },
      proximo: { etiqueta: 'Próximo cargo', por: cargo => this.agenda.proximo(cargo) ?? new Date(8.64e15) },
    },
    filtros: [
      { clave: 'todos', grupo: 'estado', etiqueta: 'Todos' },
      {
        clave: 'activos',
        grupo: 'estado',
        etiqueta: 'Activos',
        pasa: this.agenda.sigue,
        sinNada: 'Sin cargos activos',
      },
      { clave: 'pronto', grupo: 'estado', etiqueta: 'Próximos 5 días', pasa: this.agenda.esPronto },
      {
        clave: 'pausa',
        grupo: 'estado',
        etiqueta: 'En pausa',
        pasa: esperaSubgrupo,
      },
      { clave: 'cancelados', grupo: 'estado', etiqueta: 'Cancelados', pasa: ({ cancelado }) => cancelado },
    ],
    otros: () => {
      const { cliente } = this
      if (!cliente) return []
      return [
        {
          etiqueta: clienteDe({ cliente }),
          pasa: cargo => cargo.cliente === cliente,
          quitar: () => this.fijarCliente(''),
        },
      ]
    },
  })

  constructor(cliente = '') {
    this.cliente = cliente
    makeObservable(this, { cliente: observable, enPausa: computed, fijarCliente: action })
    this.lista.empezarCon('activos')
  }

  /** Whoever comes from the tape of such a customer reads how they begin, unless he looks for somebody else's. */
  get sinSuyos(): boolean {
    const { cliente } = this
    const esSuyo = (cargo: CargoAuto) => cargo.cliente === cliente
    return cliente !== '' && !this.lista.busqueda.trim() && !obtenerCargosAuto().todos.some(esSuyo)
  }

  /** They wait for somebody to say where they go on, whatever is in sight. */
  get enPausa(): number {
    const { cliente } = this
    return obtenerCargosAuto().todos.filter(
      cargo => esperaSubgrupo(cargo) && (!cliente || cargo.cliente === cliente),
    ).length
  }

  fijarCliente(cliente: string) {
    this.cliente = cliente
  }

  alCerrar() {
    this.agenda.alCerrar()
  }
}

interface PropsCargo {
  cargo: CargoAuto
  agenda: AgendaCargos
  /** His name stands above it. */
  bajoCliente: boolean
  /** Leaves only those of the same customer in sight. */
  alAcotar?: () => void
}

const Cargo = observer(({ cargo, agenda, bajoCliente, alAcotar }: PropsCargo) => {
  const [proximo, pagado] = [agenda.proximo(cargo), agenda.pagadoHasta(cargo)]
  const espera = esperaSubgrupo(cargo)
  // A phone has room for the menu alone.
  const ancha = usePantallaAncha()
  const estado = () => {
    if (cargo.cancelado) return 'Cancelado'
    if (espera) return 'En pausa (sin subgrupo)'
    if (proximo) return `Próximo ${fechaDiaMesAnio(proximo)}`
    // Its dates may still be on their way.
    return agenda.sigue(cargo) ? 'Activo' : 'Terminado'
  }
  return (
    <FilaLista
      icono={espera ? 'pause_circle_outlined' : agenda.sigue(cargo) ? 'event_repeat_outlined' : 'block'}
      titulo={bajoCliente ? nombreCargo(cargo) : clienteDe(cargo)}
      datos={[
        !bajoCliente && nombreCargo(cargo),
        cargo.grupo,
        textoFrecuencia(cargo),
        agenda.esPronto(cargo) && textoDias(agenda.dias(cargo)),
        pagado && `Pagado hasta ${fechaDiaMesAnio(pagado)}`,
      ]}
      cifra={formatearDinero(agenda.importe(cargo))}
      estado={estado()}
      tono={espera ? 'aviso' : 'normal'}
      anulada={cargo.cancelado}
      menu={[
        { icono: 'info_outlined', etiqueta: 'Ver detalle', alPresionar: () => abrirCargo(cargo) },
        alAcotar && {
          icono: 'person_outline',
          etiqueta: `Solo los de ${clienteDe(cargo)}`,
          alPresionar: alAcotar,
        },
        ...accionesCargo(cargo, agenda.sigue(cargo), pagado !== undefined),
      ]}
      botones={
        ancha && llevaCuentas() && !cargo.cancelado
          ? [
              espera && {
                icono: 'play_arrow',
                etiqueta: 'Continuar',
                alPresionar: () => continuar(cargo),
              },
              agenda.esPronto(cargo) && {
                icono: 'bolt_outlined',
                etiqueta: 'Cobrar ya',
                alPresionar: () => cobrarYa(cargo),
              },
            ]
          : []
      }
    />
  )
})

/** A month has a little more than four weeks. */
const alMes = (cargos: readonly CargoAuto[], agenda: AgendaCargos) =>
  cargos.filter(agenda.sigue).reduce((suma, cargo) => {
    const importe = agenda.importe(cargo)
    return suma + (cargo.frecuencia === 'SEMANAL' ? (importe * 52) / 12 : importe)
  }, 0)

/** Who pays, and what he brings in a month. */
const porCliente = (agenda: AgendaCargos) => ({
  de: ({ cliente }: CargoAuto) => cliente,
  dibujar(cargo: CargoAuto) {
    const suyos = obtenerCargosAuto().todos.filter(({ cliente }) => cliente === cargo.cliente)
    const mensual = alMes(suyos, agenda)
    return (
      <>
        <strong>{clienteDe(cargo)}</strong>
        {mensual > 0 && <span>{`${formatearDinero(mensual)}/mes`}</span>}
      </>
    )
  },
})

/** What is charged by itself, and what it brings in a month. */
export default observer(function PantallaCargosAuto() {
  const { cliente } = useRuta().consulta
  const de = useControlador('ControladorCargos', () => new ControladorCargos(cliente))
  const { lista, agenda, enPausa } = de
  return (
    <PaginaLista
      lista={lista}
      titulo="Cargos automáticos"
      icono="event_repeat_outlined"
      registros={['cargo', 'cargos']}
      pista="Buscar cliente o concepto"
      nombre={cargo => `${clienteDe(cargo)} ${nombreCargo(cargo)}`}
      dibujar={cargo => (
        <Cargo
          cargo={cargo}
          agenda={agenda}
          bajoCliente={lista.orden === 'cliente'}
          alAcotar={de.cliente ? undefined : () => de.fijarCliente(cargo.cliente)}
        />
      )}
      grupos={lista.orden === 'cliente' ? porCliente(agenda) : undefined}
      alAbrir={abrirCintaDeCargo}
      pie={cargos => (
        <>
          <small>
            {[
              enPausa > 0 && `${enPausa} en pausa`,
              contar(new Set(cargos.map(({ cliente }) => cliente)).size, ['cliente', 'clientes']),
              '',
            ]
              .filter(parte => parte !== false)
              .join(' · ')}
          </small>
          Mensual estimado {formatearDinero(alMes(cargos, agenda))}
        </>
      )}
      vacio={{
        titulo: 'Sin cargos automáticos',
        mensaje: 'Se crean desde la cinta de un cliente: abre un subgrupo y elige «Cargo automático».',
      }}
    />
  )
})
