import { globSync, readFileSync } from 'node:fs';
import {
  AST,
  ASTWithSource,
  Binary,
  BindingPipe,
  Conditional,
  Interpolation,
  LiteralPrimitive,
  ParenthesizedExpression,
  parseTemplate,
  TmplAstBoundAttribute,
  TmplAstBoundText,
  TmplAstRecursiveVisitor,
  TmplAstText,
  TmplAstTextAttribute,
  tmplAstVisitAll,
} from '@angular/compiler';
import ts from 'typescript';

/**
 * Names each English text for people that stands in the code instead of the dictionary, and each
 * sentence that a template joins from pieces: other languages order them differently.
 */
const faults: string[] = [];
type Dictionary = Record<string, Record<string, string>>;
const english = JSON.parse(readFileSync('src/i18n/en.json', 'utf8')) as Dictionary;
/** The cloud's own words, which the screen shows by the same word of the dictionary. */
const known = new Set(Object.values(english).flatMap((texts) => Object.values(texts)));

const word = /\p{L}{2}/u;
const key = /^(common|[A-Z]\w*)\.\w*$/;
/** What is said of a control. */
const spoken = /^(aria-label|alt|title|subtitle|label|head|heading|text|message|placeholder)$/;
/** It begins like a sentence and goes on in small letters. */
const sentence = /^\p{Lu}(\p{Ll}\S*)? (.* )?\p{Ll}{2,}[.,:!?]?( |$)/u;
/** They tell the user; to others a text is a reason for the log. */
const speakers = /\b(say|alerts?|toasts?|prompt\w*)\b/;

const isForPeople = (text: string) => !key.test(text) && !known.has(text);

const valuesIn = (ast: Interpolation): AST[] => ast.expressions;

/** The texts that an expression of a template may show. */
function shownBy(ast: AST): string[] {
  if (ast instanceof ASTWithSource) return shownBy((ast as ASTWithSource).ast);
  if (ast instanceof LiteralPrimitive) return typeof ast.value === 'string' ? [ast.value] : [];
  if (ast instanceof ParenthesizedExpression) return shownBy(ast.expression);
  if (ast instanceof Conditional) return [ast.trueExp, ast.falseExp].flatMap(shownBy);
  if (ast instanceof Interpolation) return [...ast.strings, ...valuesIn(ast).flatMap(shownBy)];
  if (ast instanceof BindingPipe) return shownBy(ast.exp);
  const joins = ast instanceof Binary && ['+', '||', '??'].includes(ast.operation);
  return joins ? [ast.left, ast.right].flatMap(shownBy) : [];
}

const bare = (ast: AST): AST =>
  ast instanceof ParenthesizedExpression ? bare(ast.expression) : ast;
const isText = (ast: AST) => {
  const inner = bare(ast);
  return inner instanceof BindingPipe && inner.name === 'translate';
};
/** What a value is put together from, without the blanks between. */
function piecesOf(ast: AST): (AST | string)[] {
  if (ast instanceof ASTWithSource) return piecesOf((ast as ASTWithSource).ast);
  if (ast instanceof Interpolation)
    return ast.strings
      .flatMap((text, at) => [text, ...valuesIn(ast).slice(at, at + 1)])
      .filter((piece) => typeof piece !== 'string' || piece.trim());
  if (ast instanceof Binary && ast.operation === '+')
    return [ast.left, ast.right].flatMap(piecesOf);
  if (!(ast instanceof LiteralPrimitive)) return [ast];
  return String(ast.value).trim() ? [String(ast.value)] : [];
}
/** Whether a text of the dictionary runs on into something else as if they were one sentence. */
const isJoined = (ast: AST) =>
  piecesOf(ast).some((one, at, all) => {
    const next = all[at + 1];
    const areValues = typeof one !== 'string' && next !== undefined && typeof next !== 'string';
    return areValues && (isText(one) || isText(next));
  });

type Place = Pick<TmplAstText, 'sourceSpan'>;

class Template extends TmplAstRecursiveVisitor {
  readonly found: [at: number, fault: string][] = [];
  private tell = ({ sourceSpan }: Place, fault: string) =>
    this.found.push([sourceSpan.start.offset, fault]);
  private check(place: Place, texts: string[]) {
    for (const text of texts) if (word.test(text) && isForPeople(text)) this.tell(place, text);
  }
  private checkExpression(place: Place, ast: AST) {
    this.check(place, shownBy(ast));
    if (isJoined(ast)) this.tell(place, `joined from pieces: ${(ast as ASTWithSource).source}`);
  }
  override visitText = (text: TmplAstText) => this.check(text, [text.value]);
  override visitBoundText = (text: TmplAstBoundText) => this.checkExpression(text, text.value);
  override visitTextAttribute(attribute: TmplAstTextAttribute) {
    if (spoken.test(attribute.name)) this.check(attribute, [attribute.value]);
  }
  override visitBoundAttribute(attribute: TmplAstBoundAttribute) {
    if (spoken.test(attribute.name)) this.checkExpression(attribute, attribute.value);
  }
}

function textOf(node: ts.Node): string | undefined {
  if (ts.isStringLiteralLike(node)) return node.text;
  if (!ts.isTemplateExpression(node)) return undefined;
  return node.head.text + node.templateSpans.map(({ literal }) => `…${literal.text}`).join('');
}

for (const file of globSync('src/app/**/*.ts', {
  exclude: ['**/*.spec.ts', 'src/app/platform/**'],
})) {
  const source = ts.createSourceFile(
    file,
    readFileSync(file, 'utf8'),
    ts.ScriptTarget.Latest,
    true,
  );
  const tell = (at: number, text: string) => {
    const { line } = source.getLineAndCharacterOfPosition(at);
    faults.push(`${file}:${line + 1}: ${text.trim().replace(/\s+/g, ' ')}`);
  };
  const visit = (node: ts.Node): void => {
    const { parent } = node;
    const text = textOf(node);
    if (text === undefined) return ts.forEachChild(node, visit);
    const name = parent && ts.isPropertyAssignment(parent) ? parent.name.getText() : '';
    if (name === 'template') {
      const template = new Template();
      tmplAstVisitAll(template, parseTemplate(text, file).nodes);
      for (const [at, fault] of template.found) tell(node.getStart() + 1 + at, fault);
    } else if (name !== 'styles') {
      const isReason =
        (ts.isCallExpression(parent) || ts.isNewExpression(parent)) &&
        !speakers.test(parent.expression.getText());
      const isSaid = sentence.test(text) || (spoken.test(name) && /^\p{Lu}\p{Ll}/u.test(text));
      if (!isReason && isSaid && isForPeople(text)) tell(node.getStart(), text);
    }
  };
  visit(source);
}
for (const fault of faults) console.error(fault);
process.exitCode = faults.length ? 1 : 0;
