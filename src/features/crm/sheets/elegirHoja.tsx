/*
 * Opens a picker of sheets, newest first, and gives back the chosen one, or undefined.
 */
import { todosSusNombres } from '#business/customer/textosCliente'
import { elegirRegistro } from '#ui/lists/elegirRegistro'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { conNombres } from '../conNombres'
import { esParaMi, veEquipo } from '../exigirSuyo'
import {
  clienteDeHoja,
  estaCerrada,
  type Hoja,
  hechaEn,
  obtenerListaHojas,
  tituloDeHoja,
} from '../ListaHojas'
import { FilaHoja } from './FilaHoja'

/** Lets the user pick a sheet that something else belongs to: an open one, unless there is none. */
export async function elegirHoja(titulo: string): Promise<Hoja | undefined> {
  const hojas = obtenerListaHojas()
  // Before loading ends the list could look empty, and `hayAbiertas` would wrongly be false.
  await hojas.carga
  const veSuya = ({ persona }: Hoja) => esParaMi(persona) || veEquipo('pag.crm.hojas.equipo')
  // Only sheets that this user may see count. If a colleague's open one counted, somebody with
  // nothing but closed sheets would get an empty picker.
  const hayAbiertas = hojas.todos.some(hoja => veSuya(hoja) && !estaCerrada(hoja))
  return elegirRegistro({
    titulo,
    icono: 'assignment_outlined',
    pista: 'Buscar por título o cliente',
    lista: new ListaFiltrada<Hoja>({
      fuente: () => conNombres(hojas),
      ordenes: {
        ultimas: { etiqueta: 'Primero lo último', por: hechaEn, descendente: true },
      },
      // With one open and three closed sheets of his he is offered one; once that is closed, the
      // next call offers four.
      entra: hoja => veSuya(hoja) && !(hayAbiertas && estaCerrada(hoja)),
      texto: hoja => [hoja.titulo, hoja.descripcion, clienteDeHoja(hoja), todosSusNombres(hoja.cliente)],
    }),
    nombre: hoja => `${tituloDeHoja(hoja)} ${clienteDeHoja(hoja)}`,
    dibujar: hoja => <FilaHoja hoja={hoja} paraElegir />,
  })
}
