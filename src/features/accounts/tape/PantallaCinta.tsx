/*
 * Puts together the page of one customer's tape. The route gives the customer, and `Cinta` makes
 * the `CintaCliente` that the chips, lines, notes and typing field all share. What is open in it
 * decides what is drawn: a subgroup with its lines, a note without the typing field, or the
 * summary of everything. The parts that write lines or handle automatic charges appear only for
 * whoever may keep accounts.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { llevaCuentas } from '#business/drawer/puedeCobrar'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { ListaEsqueleto } from '#ui/lists/ListaEsqueleto'
import { CuerpoPagina } from '#ui/pages/CuerpoPagina'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { PaginaSinRegistro } from '#ui/pages/PaginaSinRegistro'
import { useRegistro } from '#ui/pages/useRegistro'
import { ANCHO_PAGINA } from '#ui/pantalla'
import { formatearDinero } from '#ui/text/formato'
import { accionesCinta } from './accionesCinta'
import { CapturaDeCinta } from './CapturaDeCinta'
import { useBorrador } from './CapturaRenglon'
import { CargosEnPausa, PagosProximos, useAgenda } from './CargosDeCinta'
import { CintaCliente } from './CintaCliente'
import { ComoVaLaCuenta } from './ComoVaLaCuenta'
import { GruposDeCinta } from './GruposDeCinta'
import { menuDeGrupo } from './menuDeGrupo'
import { NotaDeCinta } from './NotaDeCinta'
import { RenglonesDeCinta } from './RenglonesDeCinta'

/**
 * Spread into the header and into the page for a missing record. In the header `titulo` comes
 * after the spread, so the customer's name replaces this one.
 */
const TITULO = { titulo: 'Cinta', icono: 'receipt_long_outlined' }

/**
 * The column may shrink to 0, so that a long text can't push it wider than the screen. The total
 * needs a background of its own, as the lines scroll beneath it while it sticks.
 */
const Area = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gridTemplateColumns: 'minmax(0, 1fr)',
  gap: 12,
  alignContent: 'start',
  maxWidth: 992,
  width: '100%',
  padding: '8px 10px 12px',
  [`@media (min-width: ${ANCHO_PAGINA}px)`]: { padding: '8px 16px 12px' },
  // What he owes stays in view, however long the tape.
  '& .total': {
    position: 'sticky',
    top: 0,
    zIndex: 1,
    display: 'flex',
    alignItems: 'baseline',
    justifyContent: 'space-between',
    gap: 12,
    background: palette.background.default,
  },
  '& .total output': { fontSize: 30, fontWeight: 800, fontVariantNumeric: 'tabular-nums' },
}))

const Cinta = observer(({ cliente, grupo }: { cliente: Cliente; grupo?: string }) => {
  // The group of the route is handed over as the tape is made; what is open afterwards is asked of
  // `cinta`.
  const cinta = useControlador(
    'CintaCliente',
    () => new CintaCliente(cliente.idUuid, { grupo, seEnvia: true }),
  )
  // One agenda serves the upcoming payments, the icons of the chips and the lines, so that all of
  // them judge a charge alike.
  const agenda = useAgenda(cliente.idUuid)
  const { subgrupos, subgrupo, nota, total } = cinta
  const puede = llevaCuentas()
  // Whoever looks at a note, or puts a line right, finds it as he left it.
  const borrador = useBorrador()
  // An open subgroup is shown even when it is empty, so there is a place for its first line. In
  // the summary empty ones are left out: with two lines in Casa and none in Otros, only Casa is
  // drawn. An open note hides them all.
  const vistos = subgrupo ? [subgrupo] : nota ? [] : subgrupos.filter(({ renglones }) => renglones.length)
  // The sign is told in words, so the figure is absolute: -50 reads "A su favor" with 50.
  // Remainders of less than a cent, such as -0.005, don't count as credit. Until the tape is
  // loaded, the summary shows a skeleton and no notes, rather than an account that looks empty.
  return (
    <>
      <EncabezadoPagina
        {...TITULO}
        titulo={`Cinta de ${nombreVisible(cliente)}`}
        acciones={accionesCinta(cinta, cliente)}
      />
      <CuerpoPagina marcoAncho={false}>
        <Area>
          {puede && <CargosEnPausa cinta={cinta} uuid={cliente.idUuid} />}
          <div className="total">
            <span>{total < -0.009 ? 'A su favor' : 'Total cliente'}</span>
            <output>{formatearDinero(Math.abs(total))}</output>
          </div>
          {puede && <PagosProximos uuid={cliente.idUuid} agenda={agenda} />}
          <GruposDeCinta cinta={cinta} cliente={cliente} agenda={agenda} />
          {vistos.map(uno => (
            <RenglonesDeCinta
              key={uno.nombre}
              cinta={cinta}
              cliente={cliente}
              subgrupo={uno}
              agenda={agenda}
              solo={uno === subgrupo}
              menu={
                <MenuMasOpciones
                  etiqueta={`Opciones de ${uno.nombre}`}
                  opciones={menuDeGrupo(cinta, cliente, uno.nombre)}
                />
              }
            />
          ))}
          {!subgrupo && !nota && (cinta.cargada ? <ComoVaLaCuenta cinta={cinta} /> : <ListaEsqueleto />)}
          {cinta.cargada &&
            cinta.notasALaVista.map(una => (
              <NotaDeCinta
                key={una.nota.idUuid}
                cinta={cinta}
                cliente={cliente}
                {...una}
                sola={una.nota === nota}
              />
            ))}
          {!nota && puede && <CapturaDeCinta cinta={cinta} cliente={cliente} borrador={borrador} />}
        </Area>
      </CuerpoPagina>
    </>
  )
})

/** A customer's running account, typed as on an adding machine. */
export default observer(function PantallaCinta() {
  const cliente = useRegistro(buscar('ListaClientes'))
  const { grupo } = useRuta().consulta
  // Anything but an object is a state of the search for the record, and is passed on as such.
  // `Cinta` reads `idUuid` at once, so it must not be drawn before this.
  if (typeof cliente !== 'object')
    return <PaginaSinRegistro {...TITULO} estado={cliente} rutaAlterna="/cobranza" />
  // The key makes React mount `Cinta` afresh for another customer, so that no local state is
  // carried from one tape to the next.
  return <Cinta key={cliente.idUuid} cliente={cliente} grupo={grupo} />
})
