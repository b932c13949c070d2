import LinearProgress from '@mui/material/LinearProgress'
import { observer } from 'mobx-react-lite'
import { regresar } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { Boton } from '#ui/fields/Boton'
import { FilaLista } from '#ui/lists/FilaLista'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { PaginaSinRegistro } from '#ui/pages/PaginaSinRegistro'
import { Seccion } from '#ui/pages/Seccion'
import { useRegistro } from '#ui/pages/useRegistro'
import { formatearDinero, formatearFechaHora } from '#ui/text/formato'
import { CuentaMovimientos } from '../CuentaMovimientos'
import { pedirDinero } from '../dialogoDinero'
import { type Ahorro, moverAhorro, obtenerAhorros, pedirPermisoAhorro } from './ListaAhorros'
import { abrirAhorro, faltaPara, seVe } from './PantallaAhorros'

const TITULO = { titulo: 'Ahorro', icono: 'savings_outlined' }

async function mover(ahorro: Ahorro, direccion: 'deposito' | 'retiro'): Promise<void> {
  const entra = direccion === 'deposito'
  const saldo = () => obtenerAhorros().porUuid(ahorro.idUuid)?.saldo ?? 0
  const hecho = await pedirDinero({
    titulo: entra ? `Depositar en ${ahorro.nombre}` : `Retirar de ${ahorro.nombre}`,
    subtitulo: `Ahorrado ${formatearDinero(saldo())}`,
    etiqueta: entra ? 'Depositar' : 'Retirar',
    etiquetaFuente: entra ? 'Salió de' : 'Va a',
    enCaja: entra
      ? 'Se descuenta de tu «A entregar» en el corte de caja.'
      : 'Se suma a tu «A entregar» en el corte de caja.',
    tope: entra
      ? undefined
      : () => ({ monto: saldo(), mensaje: `Sólo hay ${formatearDinero(saldo())} ahorrados` }),
    async guardar(dinero) {
      const permiso = await pedirPermisoAhorro(
        ahorro.nombre,
        `${entra ? '+' : '-'}${formatearDinero(dinero.monto)}`,
      )
      if (permiso) await moverAhorro(ahorro, direccion, dinero, permiso)
      return permiso !== undefined
    },
  })
  if (hecho) avisarHecho(entra ? 'Depósito registrado' : 'Retiro registrado')
}

async function eliminar(ahorro: Ahorro): Promise<void> {
  if (Math.abs(ahorro.saldo) > 0.009)
    return mostrarAviso(
      'Ahorros',
      `Retira primero los ${formatearDinero(ahorro.saldo)} que hay en ${ahorro.nombre}.`,
    )
  const acepta = await confirmar('Eliminar ahorro', `«${ahorro.nombre}» está vacío y dejará de verse.`, {
    confirmar: 'Eliminar',
    destructiva: true,
  })
  if (!acepta || !(await pedirPermisoAhorro(ahorro.nombre, 'Eliminar'))) return
  await obtenerAhorros().borrar([ahorro])
  regresar(undefined, { rutaAlterna: '/ahorros' })
}

const Cuenta = observer(({ ahorro }: { ahorro: Ahorro }) => {
  const { movimientos = [] } = useControlador(
    'CuentaMovimientos',
    () => new CuentaMovimientos('ahorro', ahorro.idUuid),
  )
  return (
    <PaginaColumnas
      {...TITULO}
      titulo={ahorro.nombre}
      acciones={[
        {
          icono: 'add',
          etiqueta: 'Depositar',
          estilo: 'principal',
          alPresionar: () => mover(ahorro, 'deposito'),
        },
        { icono: 'edit_outlined', etiqueta: 'Editar', alPresionar: () => abrirAhorro(ahorro) },
        { icono: 'delete_outline', etiqueta: 'Eliminar', alPresionar: () => eliminar(ahorro) },
      ]}
      columna1={
        <Seccion titulo="Ahorrado" icono="savings_outlined" subtitulo={faltaPara(ahorro) || ahorro.notas}>
          <strong style={{ fontSize: 30 }}>{formatearDinero(ahorro.saldo)}</strong>
          {ahorro.meta > 0 && (
            <LinearProgress
              variant="determinate"
              value={Math.min(100, (ahorro.saldo / ahorro.meta) * 100)}
              sx={{ height: 10, borderRadius: 5 }}
              aria-label="Avance de la meta"
            />
          )}
          {ahorro.saldo > 0.009 && <Boton etiqueta="Retirar" alPresionar={() => mover(ahorro, 'retiro')} />}
        </Seccion>
      }
      columna2={
        <Seccion titulo="Movimientos" icono="history">
          {movimientos.length === 0 && <span>Aún no hay movimientos</span>}
          <div>
            {movimientos.map(({ id, tipo, nota, fecha, usuario, cantidad, saldo }) => (
              <FilaLista
                key={id}
                completa
                titulo={nota || (tipo === 'DEPOSITO' ? 'Depósito' : 'Retiro')}
                datos={[formatearFechaHora(fecha), usuario]}
                cifra={formatearDinero(cantidad)}
                estado={`Saldo ${formatearDinero(saldo)}`}
              />
            ))}
          </div>
        </Seccion>
      }
    />
  )
})

/** One pot: what is in it, how it came there, and what is missing to its goal. */
export default observer(function PantallaAhorro() {
  const ahorro = useRegistro(obtenerAhorros())
  // Somebody else's private pot is as if it weren't there.
  const estado = typeof ahorro === 'object' && !seVe(ahorro) ? 'perdido' : ahorro
  return typeof estado === 'object' ? (
    <Cuenta key={estado.idUuid} ahorro={estado} />
  ) : (
    <PaginaSinRegistro {...TITULO} estado={estado} rutaAlterna="/ahorros" />
  )
})
