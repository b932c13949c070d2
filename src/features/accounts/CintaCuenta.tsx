import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { MouseEvent, ReactNode } from 'react'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { ingresarTexto } from '#ui/dialogs/dialogos'
import { intentar } from '#ui/dialogs/intentar'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { Boton } from '#ui/fields/Boton'
import { Tira } from '#ui/lists/BarraFiltros'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { ListaEsqueleto } from '#ui/lists/ListaEsqueleto'
import { useElegidaALaVista } from '#ui/lists/useElegidaALaVista'
import type { Acciones } from '#ui/pages/accionesEncabezado'
import { Seccion } from '#ui/pages/Seccion'
import { formatearDinero } from '#ui/text/formato'
import type { CuentaMovimientos, MovimientoCuenta, SubgrupoCuenta } from './CuentaMovimientos'
import { mismoNombre, obtenerSubgrupos } from './ListaSubgrupos'
import { useUltimos } from './useUltimos'

const LARGO_NOMBRE = 80
const RESUMEN = 'Resumen'

/** The name of a subgroup, new or changed; nothing where it stays as it is. */
async function pedirNombreSubgrupo(
  cuenta: Pick<CuentaMovimientos, 'subgrupos' | 'esReservado'>,
  pista: string,
  actual = '',
): Promise<string | undefined> {
  const llamado = (texto: string) =>
    cuenta.subgrupos.find(uno => uno.nombre !== actual && mismoNombre(uno.nombre, texto))
  const nombre = await ingresarTexto({
    titulo: actual ? 'Renombrar subgrupo' : 'Nuevo subgrupo',
    etiqueta: 'Subgrupo',
    pista,
    inicial: actual,
    maximo: LARGO_NOMBRE,
    guardar: actual ? undefined : 'Crear',
    validar(texto) {
      if (!texto) return 'Escribe un nombre'
      const ya = llamado(texto)
      return cuenta.esReservado(texto) || ya?.fijo ? 'Ese nombre está reservado' : undefined
    },
  })
  return nombre && nombre !== actual ? (llamado(nombre)?.nombre ?? nombre) : undefined
}

interface PropsCinta {
  cuenta: CuentaMovimientos
  /** Whose it is (UUID). */
  de: string
  puedeCambiar: boolean
  /** Names that people give, for who has no idea. */
  pista: string
  /** Says how to begin, to whoever may. */
  vacio: string
  dibujar: (movimiento: MovimientoCuenta) => ReactNode
  /** What a tap on a line does. */
  alTocar: (movimiento: MovimientoCuenta) => unknown
  /** Gives the lines of a subgroup another one. */
  renombrar: (subgrupo: SubgrupoCuenta, nombre: string) => Promise<unknown>
  /** What else is done with a subgroup. */
  menu?: (subgrupo: SubgrupoCuenta) => Acciones
  /** What a subgroup says of itself under its sum, and how urgent that is. */
  aviso?: (subgrupo: SubgrupoCuenta) => AvisoSubgrupo | undefined
}

export interface AvisoSubgrupo {
  readonly texto: string
  readonly icono?: string
  readonly tono?: 'normal' | 'aviso' | 'error'
}

const Aviso = styled('span')(({ theme: { palette } }) => ({
  fontSize: 13,
  '&.aviso, &.error': { fontWeight: 600 },
  '&.aviso': { color: palette.warning.main },
  '&.error': { color: palette.error.main },
}))

const avisar = (aviso: AvisoSubgrupo | undefined) =>
  aviso && <Aviso className={aviso.tono}>{aviso.texto}</Aviso>

const SIN_RENGLONES = 'Sin renglones todavía'

type PropsRenglones = Pick<SubgrupoCuenta, 'renglones'> & Pick<PropsCinta, 'dibujar' | 'alTocar'>

function Renglones({ renglones, dibujar, alTocar }: PropsRenglones) {
  const { vistos, masAntiguos } = useUltimos(renglones, 'al principio')
  if (!renglones.length) return <span>{SIN_RENGLONES}</span>
  const tocar = ({ target, currentTarget }: MouseEvent) => {
    // A menu that belongs to a line stands elsewhere on the page.
    const tocado = [...currentTarget.children].findIndex(fila => fila.contains(target as Node))
    if (vistos[tocado] && !(target as Element).closest('button')) void intentar(alTocar, vistos[tocado])
  }
  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the menu of each line has the same */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: the menu of each line has the same */}
      <div onClick={tocar}>{vistos.map(dibujar)}</div>
      {masAntiguos}
    </>
  )
}

/** An account as on an adding machine: its subgroups as chips, and below them their lines with what they come to. */
export const CintaCuenta = observer((props: PropsCinta) => {
  const { cuenta, de, puedeCambiar, pista, vacio, dibujar, alTocar, renombrar, menu, aviso } = props
  const { subgrupos, subgrupo, movimientos } = cuenta
  const tira = useElegidaALaVista(subgrupo?.nombre ?? RESUMEN)
  const crear = async () => {
    const nombre = await pedirNombreSubgrupo(cuenta, pista)
    if (!nombre) return
    const ya = subgrupos.find(uno => mismoNombre(uno.nombre, nombre))
    if (!ya) await obtenerSubgrupos().apartar(de, nombre)
    cuenta.elegir(ya?.nombre ?? nombre)
  }
  const cambiarNombre = async (subgrupo: SubgrupoCuenta) => {
    const nombre = await pedirNombreSubgrupo(cuenta, pista, subgrupo.nombre)
    if (!nombre) return
    await renombrar(subgrupo, nombre)
    if (cuenta.elegido === subgrupo.nombre) cuenta.elegir(nombre)
  }
  const opciones = (uno: SubgrupoCuenta): Acciones => [
    ...(menu?.(uno) ?? []),
    !uno.fijo && { icono: 'edit_outlined', etiqueta: 'Renombrar', alPresionar: () => cambiarNombre(uno) },
    !uno.renglones.length && {
      icono: 'delete_outline',
      destructiva: true,
      etiqueta: 'Eliminar',
      alPresionar: () => obtenerSubgrupos().soltarNombre(de, uno.nombre),
    },
  ]
  return (
    <>
      <Tira ref={tira} role="toolbar" aria-label="Subgrupos">
        <FichaFiltro etiqueta={RESUMEN} activo={!subgrupo} alCambiar={() => cuenta.elegir('')} />
        {subgrupos.map(uno => {
          const { icono, tono } = aviso?.(uno) ?? {}
          return (
            <FichaFiltro
              key={uno.nombre}
              icono={icono}
              tono={tono}
              etiqueta={movimientos ? `${uno.nombre}  ${formatearDinero(uno.total)}` : uno.nombre}
              activo={uno === subgrupo}
              alCambiar={() => cuenta.elegir(uno.nombre)}
            />
          )
        })}
        {puedeCambiar && <FichaFiltro etiqueta="Subgrupo" icono="add" activo={false} alCambiar={crear} />}
      </Tira>
      {cuenta.falla && (
        <CajaAviso tono="error">
          No se pudo cargar la cinta.{' '}
          <Boton variante="texto" etiqueta="Reintentar" alPresionar={cuenta.leer} />
        </CajaAviso>
      )}
      {!movimientos && !cuenta.falla && <ListaEsqueleto />}
      {/* A subgroup that was named has no sum before its lines are read. */}
      {(!movimientos ? [] : subgrupo ? [subgrupo] : subgrupos).map(uno => (
        <Seccion
          key={uno.nombre}
          titulo={uno.nombre}
          icono="folder_outlined"
          subtitulo={`Subtotal ${formatearDinero(uno.total)}`}
          accesorio={
            puedeCambiar &&
            opciones(uno).some(Boolean) && (
              <MenuMasOpciones etiqueta={`Opciones de ${uno.nombre}`} opciones={opciones(uno)} />
            )
          }
        >
          {avisar(aviso?.(uno))}
          <Renglones renglones={uno.renglones} dibujar={dibujar} alTocar={alTocar} />
        </Seccion>
      ))}
      {movimientos && subgrupos.length === 0 && <span>{puedeCambiar ? vacio : SIN_RENGLONES}</span>}
    </>
  )
})
