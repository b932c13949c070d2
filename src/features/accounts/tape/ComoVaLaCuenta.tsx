import { observer } from 'mobx-react-lite'
import { FilaLista } from '#ui/lists/FilaLista'
import { Seccion } from '#ui/pages/Seccion'
import { formatearDinero } from '#ui/text/formato'
import { useUltimos } from '../useUltimos'
import type { CintaCliente } from './CintaCliente'

/** What is owed by part, what was paid beyond, and what it comes to. */
export const ComoVaLaCuenta = observer(({ cinta }: { cinta: CintaCliente }) => {
  const { partes, total } = cinta
  const debe = partes.filter(parte => parte.total > 0)
  const { vistos, masAntiguos } = useUltimos(debe, 'al final')
  const aFavor = partes.filter(parte => parte.total < 0)
  const fila = (parte: { nombre: string; total: number }) => (
    <FilaLista
      key={parte.nombre}
      completa
      titulo={parte.nombre}
      cifra={formatearDinero(parte.total)}
      tono={parte.total < 0 ? 'exito' : 'normal'}
    />
  )
  if (!partes.length) return <span>Sin deudas registradas</span>
  return (
    <Seccion titulo="Cómo va la cuenta" icono="summarize_outlined">
      <div>
        {masAntiguos}
        {vistos.map(fila)}
        {debe.length > 0 &&
          aFavor.length > 0 &&
          fila({ nombre: 'Subtotal', total: debe.reduce((suma, parte) => suma + parte.total, 0) })}
        {aFavor.map(fila)}
        {fila({ nombre: 'Total', total })}
      </div>
    </Seccion>
  )
})
