import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { EnFila } from '#ui/fields/Par'
import { FilaLista } from '#ui/lists/FilaLista'
import { Seccion } from '#ui/pages/Seccion'
import { fechaCorta, formatearDinero } from '#ui/text/formato'
import { useUltimos } from '../useUltimos'
import type { CintaCliente } from './CintaCliente'

/** The place of a button, in a row that has none. */
export const Final = styled('span')({ width: 36, '@media (pointer: coarse)': { width: 44 } })

/** What has been paid was put away, and isn't gone: a payment is taken back there. */
export const TodoPagado = observer(({ cinta }: { cinta: CintaCliente }) => (
  <EnFila style={{ alignItems: 'center' }}>
    <span>{cinta.conGuardados ? 'Todo pagado' : 'Todo pagado: sus renglones están archivados'}</span>
    {!cinta.conGuardados && (
      <Boton variante="texto" etiqueta="Ver archivados" alPresionar={() => cinta.verGuardados(true)} />
    )}
  </EnFila>
))

/** What is owed by part, what was paid beyond, and what it comes to. */
export const ComoVaLaCuenta = observer(({ cinta }: { cinta: CintaCliente }) => {
  const { partes, total } = cinta
  const debe = partes.filter(parte => parte.total > 0)
  const { vistos, masAntiguos } = useUltimos(debe, 'al final')
  const aFavor = partes.filter(parte => parte.total < 0)
  const fila = ({ nombre, total: suma, fecha }: (typeof partes)[number]) => (
    <FilaLista
      key={nombre}
      completa
      titulo={nombre}
      datos={[fecha && fechaCorta(fecha)]}
      cifra={formatearDinero(suma)}
      tono={suma < 0 ? 'exito' : 'normal'}
      // Room for it in all rows: the figures stand in one line.
      final={
        <Final>
          {fecha && (
            <BotonIcono
              icono="chevron_right"
              etiqueta={`Ver ${nombre}`}
              tamano={20}
              alPresionar={() => cinta.elegir(nombre)}
            />
          )}
        </Final>
      }
    />
  )
  if (!partes.length)
    return cinta.hayGuardados ? <TodoPagado cinta={cinta} /> : <span>Sin deudas registradas</span>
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
