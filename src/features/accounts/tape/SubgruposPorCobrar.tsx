/*
 * Shows what a customer owes on his tape as a row of chips, one for each subgroup with something
 * to pay and one for the old balance. A subgroup's chip opens a window with its lines, from where
 * it can be paid or its tape opened; the old balance goes straight to payment. All of it reads one
 * tape controller, which has to be loaded before the old balance or the explanation of
 * overpayments appears.
 */
import { observer } from 'mobx-react-lite'
import type { Cliente } from '#business/customer/Cliente'
import { llevaCuentas } from '#business/drawer/puedeCobrar'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { EnFila } from '#ui/fields/Par'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { FilaLista } from '#ui/lists/FilaLista'
import { fechaCorta, formatearDinero } from '#ui/text/formato'
import { useUltimos } from '../useUltimos'
import { abonarSubgrupo } from './accionesRenglon'
import { CintaCliente, tituloRenglon } from './CintaCliente'
import { diaDe, SALDO_ANTERIOR } from './RenglonCinta'
import type { Subgrupo } from './subgrupos'

interface PropsVentana {
  subgrupo: Subgrupo
  alAbonar: () => void
  alAbrir: () => void
  cerrar: () => void
}

/** Its lines, and the way to collect them. */
const VentanaSubgrupo = ({ subgrupo, alAbonar, alAbrir, cerrar }: PropsVentana) => {
  const { vistos, masAntiguos } = useUltimos(subgrupo.renglones, 'al final')
  return (
    <MarcoDialogo
      titulo={`Renglones · ${subgrupo.nombre}`}
      subtitulo={`Saldo ${formatearDinero(subgrupo.total)}`}
      icono="folder_outlined"
      cerrar={cerrar}
      principal={llevaCuentas() ? { etiqueta: 'Abonar', alPresionar: alAbonar } : undefined}
      otras={[{ etiqueta: 'Abrir cinta', alPresionar: alAbrir }]}
    >
      {masAntiguos}
      {vistos.map(renglon => (
        <FilaLista
          key={renglon.id}
          completa
          titulo={tituloRenglon(renglon)}
          datos={[fechaCorta(diaDe(renglon))]}
          cifra={formatearDinero(renglon.monto)}
          tono={renglon.monto < 0 ? 'exito' : 'normal'}
        />
      ))}
    </MarcoDialogo>
  )
}

/** Why he owes less than all that stands below comes to. */
const MenosLoPagado = observer(({ cinta }: { cinta: CintaCliente }) => {
  // Debts and overpayments are added apart, not netted: parts of 500, 100 and -200 give 600 for
  // sign 1 and 200 for sign -1, as `Math.max` drops the parts of the other sign.
  const sumar = (signo: 1 | -1) =>
    cinta.partes.reduce((suma, { total }) => suma + Math.max(0, signo * total), 0)
  const [debe, pagado] = [sumar(1), sumar(-1)]
  // Both sides must exist, or there is nothing to explain. The limit of 0.009 keeps rounding
  // remains below a cent from passing for money.
  if (!cinta.cargada || debe <= 0.009 || pagado <= 0.009) return null
  return (
    <small>{`Subtotal ${formatearDinero(debe)}, menos ${formatearDinero(pagado)} que ya pagó de más`}</small>
  )
})

/** What a customer owes beside his notes, and what he has paid beyond; one tap shows the lines. */
export const SubgruposPorCobrar = observer(({ cliente }: { cliente: Cliente }) => {
  const cinta = useControlador('CintaPorCobrar', () => new CintaCliente(cliente.idUuid, { aparte: true }))
  const deben = cinta.abiertos.filter(uno => cinta.porPagar(uno) > 0.009)
  // Zero hides the chip of the old balance from users who may not keep accounts, since its tap
  // leads directly to a payment.
  const anterior = cinta.cargada && llevaCuentas() ? cinta.anteriorPorCobrar : 0
  if (!(deben.length || anterior > 0.009)) return <MenosLoPagado cinta={cinta} />
  const abrir = (subgrupo: Subgrupo) =>
    abrirDialogo<void>(cerrar => (
      <VentanaSubgrupo
        subgrupo={subgrupo}
        cerrar={cerrar}
        alAbonar={() => {
          // The window goes first, so the questions of the payment don't open on top of it.
          cerrar()
          void abonarSubgrupo(cinta, cliente, subgrupo)
        }}
        alAbrir={() => {
          cerrar()
          // The subgroup travels by its name, as the tape page is told which one to open.
          void abrirRuta('/cobranza/cinta', { consulta: { id: cliente.idUuid, grupo: subgrupo.nombre } })
        }}
      />
    ))
  return (
    <>
      <MenosLoPagado cinta={cinta} />
      <EnFila role="toolbar" aria-label="Subgrupos de la cinta">
        {deben.map(uno => (
          <FichaFiltro
            key={uno.nombre}
            icono="receipt_long_outlined"
            etiqueta={`${uno.nombre} ${formatearDinero(uno.total)}`}
            activo={false}
            alCambiar={() => abrir(uno)}
          />
        ))}
        {anterior > 0.009 && (
          <FichaFiltro
            icono="history"
            etiqueta={`${SALDO_ANTERIOR} ${formatearDinero(anterior)}`}
            activo={false}
            alCambiar={() => abonarSubgrupo(cinta, cliente, { nombre: SALDO_ANTERIOR, total: anterior })}
          />
        )}
      </EnFila>
    </>
  )
})
