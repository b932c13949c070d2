import { makeAutoObservable } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { BotonIcono } from '#ui/campos/BotonIcono'
import { FichaFiltro } from '#ui/listas/FichaFiltro'
import { ListaFiltrada } from '#ui/listas/ListaFiltrada'
import { PaginaLista } from '#ui/listas/PaginaLista'
import { type Cliente, estaOculto } from '../Cliente'
import { FilaCliente } from '../list/FilaCliente'
import { nombreVisible } from '../textosCliente'
import { eliminarClientes, mostrarClientes, ocultarClientes } from './accionesDepuracion'

class ControladorDepuracionClientes {
  verOcultos = false
  readonly lista = new ListaFiltrada<Cliente>({
    fuente: () => buscar('ListaClientes'),
    clave: ({ idUuid }) => idUuid,
    texto: c => [c.aliasCliente, c.nombreCliente, c.nombreFacturacion, c.telefonoCliente, c.rfcCliente],
    entra: cliente => this.verOcultos || !estaOculto(cliente),
    ordenes: { nombre: { etiqueta: 'Nombre', por: nombreVisible } },
  })

  constructor() {
    makeAutoObservable(this, { lista: false }, { autoBind: true })
  }

  fijarVerOcultos(ver: boolean) {
    this.verOcultos = ver
  }
}

/** For tidying up: hides, shows again and deletes, one by one or many at once. */
export default observer(function PantallaEliminarClientes() {
  const c = useControlador('ControladorDepuracionClientes', () => new ControladorDepuracionClientes())
  return (
    <PaginaLista
      lista={c.lista}
      titulo="Eliminar / Ocultar clientes"
      icono="delete_sweep_outlined"
      registros={['cliente', 'clientes']}
      pista="Buscar por nombre, teléfono o RFC"
      controles={
        <FichaFiltro
          etiqueta="Mostrar ocultos"
          icono="visibility_off"
          activo={c.verOcultos}
          alCambiar={c.fijarVerOcultos}
        />
      }
      nombre={nombreVisible}
      dibujar={cliente => (
        <FilaCliente
          cliente={cliente}
          final={
            <>
              {estaOculto(cliente) ? (
                <BotonIcono
                  icono="visibility"
                  etiqueta="Volver a mostrar en listados"
                  alPresionar={() => mostrarClientes([cliente])}
                />
              ) : (
                <BotonIcono
                  icono="visibility_off"
                  etiqueta="Ocultar (borrado lógico)"
                  alPresionar={() => ocultarClientes([cliente])}
                />
              )}
              <BotonIcono
                icono="delete_forever"
                etiqueta="Eliminar permanentemente"
                alPresionar={() => eliminarClientes([cliente])}
              />
            </>
          }
        />
      )}
      accionesMarcados={[
        { icono: 'visibility_off', etiqueta: 'Ocultar', alPresionar: ocultarClientes },
        { icono: 'visibility', etiqueta: 'Mostrar', alPresionar: mostrarClientes },
        { icono: 'delete_forever', etiqueta: 'Eliminar', alPresionar: eliminarClientes },
      ]}
      vacio={{
        icono: 'groups_rounded',
        titulo: 'No hay clientes para mostrar',
        mensaje: 'Nada que depurar.',
      }}
    />
  )
})
