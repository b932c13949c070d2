import { Boton } from '#ui/fields/Boton'

/** From one sheet or vehicle to where it was chosen. */
export const Volver = (props: { etiqueta: string; alPresionar: () => void }) => (
  <div style={{ padding: '8px 16px 0' }}>
    <Boton variante="texto" icono="arrow_back" {...props} />
  </div>
)
