/*
 * Opens the dialog in which the vehicle of a sale is picked, and resolves with what was filled in,
 * with SIN_VEHICULO when the filter is cleared, or with nothing when it is just closed. Two states
 * live side by side while it is open: a filtered list fed from the parts index, and a form that
 * begins with the current vehicle. Choosing in the list only writes id and label into the form;
 * the caller learns of it once the form is saved. A vehicle registered from the empty list takes
 * the same path as a chosen one.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type RefObject, useRef, useState } from 'react'
import { leerVehiculoVenta, SIN_VEHICULO, type VehiculoVenta } from '#business/document/VehiculoVenta'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Boton } from '#ui/fields/Boton'
import { CampoBuscador } from '#ui/fields/CampoBuscador'
import { Desplegable } from '#ui/fields/Desplegable'
import { Par } from '#ui/fields/Par'
import { Campo } from '#ui/forms/Campo'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { BarraFiltros } from '#ui/lists/BarraFiltros'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { ListaVirtual } from '#ui/lists/ListaVirtual'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { conDedo } from '#ui/pantalla'
import { obtenerRefacciones } from '../IndiceRefacciones'
import type { VehiculoCatalogo } from '../registrosRefacciones'
import { etiquetaVehiculo, textosVehiculo } from '../textos'
import { POSICIONES } from '../vocabulario'
import { vehiculoEscrito } from './clasificarConsulta'
import { type DestinoVehiculo, TEXTOS_DESTINO } from './destinos'
import { editarVehiculo } from './editarVehiculo'
import { enRango } from './leerIntencion'
import { iconoVehiculo, OPCIONES_SEGMENTO, segmentoDe } from './segmentos'
import { decodificarVin } from './vin'

/**
 * A factory and no shared list, so that each dialog starts with a search and filters of its own.
 */
const nuevaListaVehiculos = () =>
  new ListaFiltrada<VehiculoCatalogo>({
    fuente: () => {
      const { activos, cargada, falla } = obtenerRefacciones().vehiculos
      return { todos: activos, cargada, falla }
    },
    texto: textosVehiculo,
    filtros: [
      { clave: 'todos', grupo: 'segmento', etiqueta: 'Todos' },
      ...OPCIONES_SEGMENTO.map(({ valor, etiqueta, icono }) => ({
        clave: valor,
        grupo: 'segmento',
        etiqueta,
        icono,
        // The key of each filter is the segment itself; `agregar` relies on that when it asks
        // which segment is being filtered.
        pasa: (vehiculo: VehiculoCatalogo) => segmentoDe(vehiculo) === valor,
      })),
    ],
  })

/**
 * The form holds the year as text, and a missing one or 0 as '': 2015 becomes '2015'.
 * ponerVehiculo has to compare it as text for that reason.
 */
export const nuevoFormulario = (actual: VehiculoVenta) =>
  new Formulario(
    { ...actual, anio: actual.anio ? String(actual.anio) : '' },
    {
      campos: { vin: { mayusculas: 'todas' }, placa: { mayusculas: 'todas' } },
      // An empty year passes, as it is optional. Any other is judged by the same reader that saves
      // it, so check and result cannot disagree on which years count.
      revisar: ({ anio }) =>
        anio && !leerVehiculoVenta({ anio }).anio
          ? { campo: 'anio', mensaje: 'Un año de 1950 a 2100' }
          : undefined,
      guardar: async datos => leerVehiculoVenta(datos),
    },
  )

/** Another one than the ticket had: what year that one was says nothing of it, and by it no part would fit. */
export function ponerVehiculo(
  de: ReturnType<typeof nuevoFormulario>,
  vehiculo: VehiculoCatalogo | undefined,
  { idVehiculo, anio }: VehiculoVenta,
) {
  // Measured against the vehicle the dialog was opened with, not the one chosen last. Without an
  // earlier id, or when the choice is taken away, the year is left alone.
  const esOtro = vehiculo && idVehiculo && idVehiculo !== vehiculo.idUuid
  // Only a year still as the ticket had it is dropped. From a Tsuru with 2004 to a Versa of 2020
  // to 2026 it is emptied; to one of 2000 to 2010 it stays, and so does a different year typed
  // meanwhile.
  if (esOtro && anio && de.datos.anio === String(anio) && !enRango(vehiculo, anio)) de.cambiar('anio', '')
  // Id and label change together, both to '' for none, or the chip would name another vehicle than
  // the list marks.
  de.cambiar('idVehiculo', vehiculo?.idUuid ?? '')
  de.cambiar('etiquetaVehiculo', vehiculo ? etiquetaVehiculo(vehiculo) : '')
}

const Cuerpo = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 10,
  '& .lista': { border: `1px solid ${palette.marca.contorno}`, borderRadius: 10, overflow: 'hidden' },
  '& .nada': { display: 'grid', gap: 8, justifyItems: 'center', padding: 16, color: palette.text.secondary },
}))

interface PropsDialogo {
  actual: VehiculoVenta
  para: DestinoVehiculo
  /**
   * Without a vehicle all stays as it was; SIN_VEHICULO is an answer of its own.
   */
  cerrar: (vehiculo?: VehiculoVenta) => void
}

interface PropsLista {
  lista: ReturnType<typeof nuevaListaVehiculos>
  refLista: RefObject<ManejoLista | null>
  elegido: string
  /**
   * Called for the row already chosen, too, which the dialog takes as a confirmation.
   */
  alElegir: (vehiculo: VehiculoCatalogo) => unknown
  alAgregar: () => unknown
}

const ListaDeVehiculos = observer(({ lista, refLista, elegido, alElegir, alAgregar }: PropsLista) => (
  <div className="lista">
    <ListaVirtual
      ref={refLista}
      etiqueta="Vehículos"
      guiada={lista.busqueda !== ''}
      elementos={lista.visibles}
      clave={lista.clave}
      nombre={etiquetaVehiculo}
      alto={conDedo() ? 50 : 40}
      separacion={0}
      altoMaximo={conDedo() ? 150 : 200}
      reiniciarCon={lista.vuelta}
      alAbrir={alElegir}
      dibujar={vehiculo => (
        <FilaLista
          icono={vehiculo.idUuid === elegido ? 'check_circle' : iconoVehiculo(vehiculo)}
          titulo={etiquetaVehiculo(vehiculo)}
          elegida={vehiculo.idUuid === elegido}
        />
      )}
      vacio={
        <div className="nada">
          Sin vehículos que coincidan
          {puedeEditarArticulos() && (
            <Boton variante="tonal" icono="add" etiqueta="Agregar vehículo" alPresionar={alAgregar} />
          )}
        </div>
      }
    />
  </div>
))

/** What no list knows of it. */
const Senas = observer(({ de }: { de: ReturnType<typeof nuevoFormulario> }) => {
  // An empty VIN is not decoded, so no failure shows before something is typed.
  const { vin } = de.datos
  return (
    <>
      <Par>
        <Campo de={de} campo="anio" etiqueta="Año exacto (opcional)" tipo="entero" maximo={4} />
        <MarcoDeCampo de={de} campo="posicion">
          {campo => (
            <Desplegable
              {...campo}
              etiqueta="Posición"
              opciones={[{ valor: '', etiqueta: 'Cualquiera' }, ...POSICIONES]}
            />
          )}
        </MarcoDeCampo>
      </Par>
      <Par>
        <Campo
          de={de}
          campo="placa"
          etiqueta="Placa (para ticket/garantía)"
          mayusculas="todas"
          maximo={12}
          sinCorreccion
        />
        <Campo
          de={de}
          campo="vin"
          etiqueta="VIN / Serie (17 caracteres)"
          mayusculas="todas"
          maximo={17}
          sinCorreccion
          ayuda={vin.trim() && decodificarVin(vin).falla}
        />
      </Par>
    </>
  )
})

const DialogoVehiculoVenta = observer(({ actual, para, cerrar }: PropsDialogo) => {
  // Made once, on the first render. No setter is kept, because list and form change in place and
  // the observers follow them.
  const [lista] = useState(nuevaListaVehiculos)
  const [de] = useState(() => nuevoFormulario(actual))
  const { titulo, aplicar } = TEXTOS_DESTINO[para]
  // One handle for both: the list fills it, and the search box gets it to work the list from the
  // keyboard.
  const manejo = useRef<ManejoLista>(null)
  // Renamed, since the imported function etiquetaVehiculo has the same name.
  const { idVehiculo, etiquetaVehiculo: elegido } = de.datos
  // Without a saved vehicle the dialog stays open, with all that was filled in.
  const terminar = async () => {
    const vehiculo = await de.guardar()
    if (vehiculo) cerrar(vehiculo)
  }
  const elegir = (vehiculo?: VehiculoCatalogo) => ponerVehiculo(de, vehiculo, actual)
  const agregar = async () => {
    const { valor: segmento } = OPCIONES_SEGMENTO.find(({ valor }) => lista.tieneFiltro(valor)) ?? {}
    // The order matters: a segment being filtered wins over one read from the search text, and an
    // undefined one adds nothing that could overwrite it.
    const nuevo = await editarVehiculo(undefined, {
      ...vehiculoEscrito(lista.busqueda),
      ...(segmento && { segmento }),
    })
    // Leaving the editor without a vehicle keeps the earlier choice.
    if (nuevo) elegir(nuevo)
  }
  return (
    <MarcoDialogo
      titulo={titulo}
      icono="directions_car_outlined"
      ancho={560}
      cerrar={() => cerrar()}
      principal={{ etiqueta: aplicar, alPresionar: terminar }}
      otras={[{ etiqueta: 'Limpiar filtro', alPresionar: () => cerrar(SIN_VEHICULO) }]}
    >
      <Cuerpo>
        {/* Enter takes what was found before it takes the dialog. */}
        <div data-enter-propio={lista.busqueda ? '' : undefined}>
          <CampoBuscador
            valor={lista.busqueda}
            alCambiar={lista.buscar}
            pista={
              lista.tieneFiltro('moto')
                ? 'Filtrar moto (ej. FT150, Pulsar)'
                : 'Filtrar marca, modelo o motor (ej. Versa 1.6)'
            }
            lista={manejo}
            autoFocus
            compacto
          />
        </div>
        <BarraFiltros lista={lista} />
        {elegido && (
          <div>
            <FichaFiltro etiqueta={elegido} icono="check_circle" activo seQuita alCambiar={() => elegir()} />
          </div>
        )}
        <ListaDeVehiculos
          lista={lista}
          refLista={manejo}
          elegido={idVehiculo}
          // Enter once more on the same one is "that is it".
          alElegir={vehiculo => (vehiculo.idUuid === idVehiculo ? terminar() : elegir(vehiculo))}
          alAgregar={agregar}
        />
        <Senas de={de} />
      </Cuerpo>
    </MarcoDialogo>
  )
})

/** Which vehicle, by the shop's list or by plate and VIN alone; the empty one takes it away, nothing leaves all as it is. */
export const elegirVehiculo = (
  actual: VehiculoVenta,
  para: DestinoVehiculo,
): Promise<VehiculoVenta | undefined> =>
  abrirDialogo<VehiculoVenta>(
    cerrar => <DialogoVehiculoVenta actual={actual} para={para} cerrar={cerrar} />,
    'elegir-vehiculo',
  )
