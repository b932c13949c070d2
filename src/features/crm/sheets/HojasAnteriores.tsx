/*
 * Lists the earlier sheets of a customer, or of one of his places, beside the form for a new one.
 * It takes them from the shared list of sheets, leaves out those that the user may not see, and
 * draws the latest. A tap opens the sheet's own page.
 */
import { observer } from 'mobx-react-lite'
import { obtenerListaSucursalesCliente } from '#features/customers/ListaSucursalesCliente'
import { FilaLista } from '#ui/lists/FilaLista'
import { contar } from '#ui/lists/NombreRegistros'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { Seccion } from '#ui/pages/Seccion'
import { fechaCorta } from '#ui/text/formato'
import { esParaMi, veEquipo } from '../exigirSuyo'
import { fechaDeHoja, hechaEn, obtenerListaHojas, tituloDeHoja } from '../ListaHojas'
import { TIPOS_TRABAJO } from '../tiposTrabajo'
import { estadoEnFila } from './estadosHoja'

/**
 * Limits the rows, not the count in the heading: with 15 sheets it says "15 hojas" above 12 rows.
 */
const CUANTAS = 12

interface Props {
  cliente: string
  /** One of his places: the work that was done there. */
  lugar: string
}

/** What was done for a customer before, to be looked up while a new sheet is being typed. */
export const HojasAnteriores = observer(({ cliente, lugar }: Props) => {
  // An empty `cliente` gives no sheets instead of those without a customer, and an empty `lugar`
  // lets every place through.
  const hojas = cliente
    ? obtenerListaHojas()
        .por('cliente', cliente)
        .filter(hoja => !lugar || hoja.lugar === lugar)
        .filter(({ persona }) => esParaMi(persona) || veEquipo('pag.crm.hojas.equipo'))
    : []
  // `sort` reorders in place, which is harmless here because `filter` has already made a new
  // array; without the filters it could disturb what `por` returned. A sheet without a date of its
  // own is placed by `hechaEn`.
  const ultimas = hojas
    .sort((a, b) => Number(fechaDeHoja(b) ?? hechaEn(b)) - Number(fechaDeHoja(a) ?? hechaEn(a)))
    .slice(0, CUANTAS)
  return (
    <Seccion
      titulo={lugar ? 'Órdenes anteriores de esta sucursal' : 'Órdenes anteriores del cliente'}
      subtitulo="Consulta trabajos previos sin salir del alta."
      icono="history"
      accesorio={hojas.length > 0 && contar(hojas.length, ['hoja', 'hojas'])}
    >
      {!ultimas.length && <small>{obtenerListaHojas().cargada ? 'Sin órdenes previas' : 'Cargando…'}</small>}
      {ultimas.map(hoja => (
        <FilaLista
          key={hoja.idUuid}
          icono={TIPOS_TRABAJO[hoja.tipo].icono}
          color={TIPOS_TRABAJO[hoja.tipo].color}
          titulo={tituloDeHoja(hoja)}
          datos={[
            TIPOS_TRABAJO[hoja.tipo].corta,
            obtenerListaSucursalesCliente().porUuid(hoja.lugar)?.nombreSucursal,
            fechaCorta(fechaDeHoja(hoja)),
          ]}
          {...estadoEnFila(hoja)}
          alTocar={() => abrirRegistro('/crm-servicio-detalle', hoja)}
          botonesFijos
          botones={[
            {
              icono: 'open_in_new',
              etiqueta: `Ver ${tituloDeHoja(hoja)}`,
              // Does the same as a tap on the row, so the two must keep the same route.
              alPresionar: () => abrirRegistro('/crm-servicio-detalle', hoja),
            },
          ]}
          completa
        />
      ))}
    </Seccion>
  )
})
