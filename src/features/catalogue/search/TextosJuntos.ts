/** Many short texts as a single one: a piece is found in it far faster than in each of them. */
export class TextosJuntos {
  /** A line break stands before each. */
  private readonly todo: string
  private readonly desde: Int32Array

  constructor(readonly textos: readonly string[]) {
    this.desde = new Int32Array(textos.length)
    let largo = 0
    for (let i = 0; i < textos.length; i++) {
      this.desde[i] = largo
      largo += textos[i]!.length + 1
    }
    this.todo = `\n${textos.join('\n')}`
  }

  /** Which of them have it in them or, with a line break before it, begin with it. */
  con(pieza: string): number[] {
    const { todo, textos, desde } = this
    const hallados: number[] = []
    for (let lugar = todo.indexOf(pieza), i = 0; lugar >= 0; lugar = todo.indexOf(pieza, desde[i]!)) {
      while (i + 1 < textos.length && desde[i + 1]! <= lugar) i++
      hallados.push(i)
      if (++i === textos.length) break
    }
    return hallados
  }
}
