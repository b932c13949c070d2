import { useState } from 'react'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { AjustadorValor } from '#ui/fields/AjustadorValor'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { Casilla } from '#ui/fields/Casilla'
import { Interruptor } from '#ui/fields/Interruptor'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { Muestra } from './Muestra'

/**
 * For samples where a press should change nothing. It differs from giving no `alPresionar` at all,
 * which is a case shown separately, as in the button "Imprimir".
 */
const nada = () => {}
/**
 * Its promise stays pending for 1.5 seconds, which makes a press behave like work that takes a
 * while. The samples with `ocupado` show that state permanently instead, without a press.
 */
const espera = () => new Promise(resolve => setTimeout(resolve, 1500))
/**
 * Each entry makes a whole row of six buttons and serves as its key and title, so the names must
 * differ. `as const` keeps them as literal types instead of plain `string`.
 */
const VARIANTES = ['relleno', 'tonal', 'contorno', 'texto'] as const
/**
 * One option has an icon and the other none, to show both in one selector. The initial `ancho` of
 * 80 has to be among these values for an option to match it at the start.
 */
const ANCHOS = [
  { valor: 58, etiqueta: '58 mm' },
  { valor: 80, etiqueta: '80 mm', icono: 'print_outlined' },
]

export function Botones() {
  // Shared by the star button and two switches. "Sin detalle" shows the opposite and negates what
  // it receives: turning it on sets this to `false`, which turns the star and "Vender sin
  // existencias" off.
  const [encendido, setEncendido] = useState(true)
  // Belongs to "Sucursal Centro". The box "Todas" is fixed as partly marked but writes here as
  // well, so using it can change the other box and never its own look.
  const [marcada, setMarcada] = useState(true)
  // Moves in steps of 1 and keeps its fraction: from 12.5 down to 1.5 and then 0.5. There
  // `cantidad > 1` fails and the handler for less is left out, so it can't reach zero or below.
  const [cantidad, setCantidad] = useState(12.5)
  // Both selectors read it, the enabled one and the disabled one, so a choice in the first shows
  // in the second as well.
  const [ancho, setAncho] = useState(80)
  return (
    <>
      {VARIANTES.map(variante => (
        <Muestra key={variante} titulo={`Boton ${variante}`}>
          <Boton etiqueta="Guardar" variante={variante} alPresionar={espera} />
          <Boton etiqueta="Guardar" icono="save_outlined" variante={variante} alPresionar={espera} />
          <Boton etiqueta="Guardar" variante={variante} alPresionar={nada} ocupado />
          <Boton etiqueta="Guardar" icono="save_outlined" variante={variante} alPresionar={nada} ocupado />
          <Boton etiqueta="Guardar" variante={variante} />
          <Boton
            etiqueta="Eliminar"
            icono="delete_outlined"
            variante={variante}
            destructivo
            alPresionar={nada}
          />
        </Muestra>
      ))}
      <Muestra titulo="Boton ancho" columnas>
        <Boton etiqueta="Cobrar" variante="relleno" ancho alPresionar={espera} />
        <Boton etiqueta="Cancelar" ancho alPresionar={espera} />
      </Muestra>
      <Muestra titulo="BotonIcono, MenuMasOpciones">
        <BotonIcono icono="share_outlined" etiqueta="Compartir" alPresionar={espera} />
        <BotonIcono icono="add" etiqueta="Agregar" estilo="tonal" alPresionar={espera} />
        <BotonIcono icono="save_outlined" etiqueta="Guardar" estilo="relleno" alPresionar={espera} />
        <BotonIcono icono="refresh" etiqueta="Refrescar" ocupado alPresionar={nada} />
        <BotonIcono icono="print" etiqueta="Imprimir" />
        <BotonIcono
          icono="star_outlined"
          etiqueta="Favorito"
          encendido={encendido}
          alPresionar={() => setEncendido(!encendido)}
        />
        <MenuMasOpciones
          opciones={[
            { icono: 'print_outlined', etiqueta: 'Imprimir', alPresionar: nada, separadorAntes: true },
            { icono: 'sync', etiqueta: 'Sincronizar', alPresionar: nada, ocupado: true },
            { icono: 'delete_outlined', etiqueta: 'Eliminar', separadorAntes: true },
          ]}
        />
      </Muestra>
      <Muestra titulo="SelectorSegmentos" columnas>
        {[false, true].map(deshabilitado => (
          <SelectorSegmentos
            key={String(deshabilitado)}
            etiqueta="Ancho"
            valor={ancho}
            opciones={ANCHOS}
            alCambiar={setAncho}
            deshabilitado={deshabilitado}
          />
        ))}
      </Muestra>
      <Muestra titulo="Interruptor y Casilla" columnas>
        <Interruptor
          etiqueta="Vender sin existencias"
          detalle="El inventario puede quedar en negativo."
          icono="inventory_2_outlined"
          valor={encendido}
          alCambiar={setEncendido}
        />
        <Interruptor etiqueta="Sin detalle" valor={!encendido} alCambiar={v => setEncendido(!v)} />
        <Interruptor etiqueta="Deshabilitado" valor alCambiar={nada} deshabilitado />
        <Casilla etiqueta="Sucursal Centro" detalle="Av. Juárez 12" valor={marcada} alCambiar={setMarcada} />
        <Casilla etiqueta="Todas" valor={false} parcial alCambiar={setMarcada} />
        <Casilla etiqueta="Deshabilitada" valor alCambiar={nada} deshabilitado />
      </Muestra>
      <Muestra titulo="AjustadorValor">
        <AjustadorValor
          etiqueta="Cantidad"
          valor={cantidad}
          alDisminuir={cantidad > 1 ? () => setCantidad(cantidad - 1) : undefined}
          alAumentar={() => setCantidad(cantidad + 1)}
        />
      </Muestra>
      <Muestra titulo="TarjetaEstadoVacio">
        <TarjetaEstadoVacio
          titulo="Aún no hay promociones"
          mensaje="Crea la primera para que se aplique sola al cobrar."
          icono="local_offer_outlined"
          textoBoton="Nueva promoción"
          iconoBoton="add"
          alPulsar={nada}
        />
      </Muestra>
    </>
  )
}
