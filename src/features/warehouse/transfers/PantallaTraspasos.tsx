/*
 * Shows the page on which goods are sent from one branch to another. The controller keeps the form
 * and the lines; the page starts it with what the route names, waits for the branches, and then
 * offers origin and destination above the list of lines. Adding many products at once goes through
 * a dialog and the controller's `surtir`, and ends in a notice about how many fitted.
 */
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { conApartadas } from '#business/goods/apartadas'
import type { Sucursal } from '#data/settings/ListaSucursales'
import { avisoGuardado } from '#data/sync/operaciones'
import { PaginaRenglones } from '#features/catalogue/puertas'
import { seLeOfrece } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { Desplegable } from '#ui/fields/Desplegable'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { contar } from '#ui/lists/NombreRegistros'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { PaginaSinRegistro } from '#ui/pages/PaginaSinRegistro'
import { Seccion } from '#ui/pages/Seccion'
import { mientrasSeLeen } from '#ui/pages/useRegistro'
import { formatearCantidad } from '#ui/text/formato'
import { ControladorTraspaso } from './ControladorTraspaso'
import { elegirSurtido } from './elegirSurtido'
import { verTraspasos } from './verTraspasos'

const TITULO = { titulo: 'Traspaso entre sucursales', icono: 'swap_horiz' }

async function surtir(c: ControladorTraspaso) {
  // Closing the dialog adds nothing and says nothing.
  const surtido = await elegirSurtido()
  if (!surtido) return
  const antes = c.renglones.todos.length
  const hay = await c.surtir(surtido)
  // Taken from the growth of the list, since `surtir` answers with what it found. From an empty
  // form, 5000 found and 4000 added give "Van 4000 de 5,000" in sense, and the rest goes in
  // another transfer; equal numbers give the plain notice, and 0 of 0 says there is nothing more.
  const van = c.renglones.todos.length - antes
  const cuantos = contar(van, ['artículo', 'artículos'])
  const queda =
    van < hay
      ? `Van ${cuantos} de ${formatearCantidad(hay)}. Guarda este traspaso y agrega los demás en otro.`
      : van
        ? `Se agregaron ${cuantos}`
        : 'No hay más que agregar de ahí.'
  mostrarAviso('Traspasos', queda)
}

const SinOtra = () => {
  // The button appears just for those to whom the branches page is offered; others see the message
  // alone.
  const administrar = seLeOfrece('/sucursales')
    ? { textoBoton: 'Administrar sucursales', alPulsar: () => abrirRuta('/sucursales') }
    : {}
  return (
    <TarjetaEstadoVacio
      icono="storefront_outlined"
      titulo="Traspasos"
      mensaje="Necesitas al menos 2 sucursales activas para traspasar."
      {...administrar}
    />
  )
}

export default observer(function PantallaTraspasos() {
  const { consulta } = useRuta()
  const c = useControlador('ControladorTraspaso', () => new ControladorTraspaso())
  // Runs again if the route names something else. It fills in through the form's `completar`, so
  // it doesn't start over what was half done.
  useEffect(() => void c.empezar(consulta), [c, consulta])
  const { f, renglones, sucursales } = c
  // `sucursales` is undefined until the list is loaded. Without this step, a business with several
  // branches would briefly be told that it lacks a second one.
  if (!sucursales) return <PaginaSinRegistro {...TITULO} estado={mientrasSeLeen(buscar('ListaSucursales'))} />
  // Counts the origins, closed branches included, because goods can still be brought home from
  // those.
  if (sucursales.origenes.length < 2) return <PaginaColumnas {...TITULO} columna1={<SinOtra />} />
  // Serves both fields; the lists differ, as a closed branch can be chosen as origin but not as
  // destination.
  const opciones = (unas: readonly Sucursal[]) =>
    unas.map(una => ({ valor: una.idUuid, etiqueta: buscar('ListaSucursales').etiquetaDe(una) }))
  return (
    <PaginaRenglones
      {...TITULO}
      formulario={f}
      de={renglones}
      etiqueta="Traspasar"
      acciones={[
        { icono: 'playlist_add', etiqueta: 'Agregar varios', alPresionar: () => surtir(c) },
        { icono: 'history', etiqueta: 'Traspasos hechos', alPresionar: verTraspasos },
      ]}
      alGuardar={() => avisarHecho(avisoGuardado('inventario.traspaso'), 'Traspasos')}
      siempreNuevo
      rutaAlterna="/menu-almacen"
      datos={(renglon, articulo) => {
        // Compared with undefined and not just tested for truth, so that a stock of 0 is shown and
        // just an unknown one is left out. It is the stock at the chosen origin, and changes with
        // that field.
        const hay = c.hayEnOrigen(renglon)
        return [
          articulo?.sku,
          hay !== undefined && `Stock ${conApartadas(hay, c.apartadasEnOrigen(renglon))}`,
        ]
      }}
    >
      <Seccion
        titulo="Sucursales"
        icono="storefront_outlined"
        subtitulo="Mueve existencias de un punto de venta a otro de forma controlada."
      >
        <MarcoDeCampo de={f} campo="origen">
          {campo => <Desplegable {...campo} etiqueta="Origen" opciones={opciones(sucursales.origenes)} />}
        </MarcoDeCampo>
        <MarcoDeCampo de={f} campo="destino">
          {campo => <Desplegable {...campo} etiqueta="Destino" opciones={opciones(sucursales.destinos)} />}
        </MarcoDeCampo>
      </Seccion>
    </PaginaRenglones>
  )
})
