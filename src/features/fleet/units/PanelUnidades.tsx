import { observer } from 'mobx-react-lite'
import { placaBuscable } from '#business/document/VehiculoVenta'
import { tienePermiso } from '#nav/access/permisos'
import { useControlador } from '#nav/routes/pagina'
import { AreaLista } from '#ui/lists/AreaLista'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { leerFila } from '#ui/lists/leerFila'
import { PanelLista } from '#ui/lists/PanelLista'
import { diaLocal } from '../diaLocal'
import { obtenerListaAsignaciones } from '../ListaAsignaciones'
import { modeloDe, obtenerListaUnidades, type Unidad } from '../ListaUnidades'
import { cifraCorta } from '../recorrido'
import { recorridoUnidad } from '../recorridoUnidad'
import { abrirFormularioUnidad } from './FormularioUnidad'
import { FotoUnidad } from './FotoUnidad'
import { NOMBRES_CARROCERIA, NOMBRES_CONDICION, textoKm, tonoCondicion } from './textosUnidad'

const nuevaLista = () =>
  new ListaFiltrada<Unidad>({
    fuente: obtenerListaUnidades,
    texto: u => [u.nombre, placaBuscable(u.placas), u.marca, u.modelo, u.niv],
    ordenes: { nombre: { etiqueta: 'Nombre', por: ({ nombre }) => nombre } },
  })

function textoHoy({ idUuid, consumo }: Unidad): string {
  const { km, litros } = recorridoUnidad(idUuid, diaLocal(), consumo)
  return [km && `Hoy ${cifraCorta(km)} km · ≈ ${cifraCorta(litros)} L`, consumo && `${consumo} L/100 km`]
    .filter(Boolean)
    .join(' · ')
}

const datosDe = (unidad: Unidad) => [
  unidad.placas,
  obtenerListaAsignaciones().textoChofer(unidad.idUuid),
  textoHoy(unidad),
  modeloDe(unidad),
  unidad.color,
  NOMBRES_CARROCERIA[unidad.carroceria],
]

/** All vehicles of the shop, and who has them today. */
export const PanelUnidades = observer(({ alAbrir }: { alAbrir: (unidad: Unidad) => void }) => {
  const lista = useControlador('UnidadesFiltradas', nuevaLista)
  const puede = tienePermiso('pag.flota.unidades')
  return (
    <AreaLista>
      <PanelLista
        lista={lista}
        registros={['unidad', 'unidades']}
        pista="Buscar por nombre, placas o modelo"
        nombre={({ nombre }) => nombre}
        alAbrir={puede ? alAbrir : unidad => leerFila(unidad.nombre, datosDe(unidad))}
        completas
        dibujar={unidad => (
          <FilaLista
            completa
            titulo={unidad.nombre}
            inicio={<FotoUnidad unidad={unidad} />}
            datos={datosDe(unidad)}
            cifra={textoKm(unidad.odometroKm)}
            estado={NOMBRES_CONDICION[unidad.condicion]}
            tono={tonoCondicion(unidad)}
            menu={[
              puede && {
                icono: 'edit_outlined',
                etiqueta: 'Editar',
                alPresionar: () => abrirFormularioUnidad(unidad),
              },
            ]}
          />
        )}
        vacio={{
          icono: 'directions_car_outlined',
          titulo: 'No hay unidades registradas',
          mensaje:
            'Registra los vehículos de tu flotilla para llevar control de odómetro, choferes, recorridos GPS y mantenimiento.',
          ...(puede && { textoBoton: 'Agregar unidad', alPulsar: () => abrirFormularioUnidad() }),
        }}
      />
    </AreaLista>
  )
})
