/*
 * Walks the syntax trees of the application's sources, leaving out specs and the platform folder.
 * An inline `template` is handed to Angular's parser and `TemplateChecker`, while other strings
 * are judged by their shape and by the property or call they stand in. Both ways drop dictionary
 * keys and known dictionary texts through `isUntranslated`. Offsets found in a template are turned
 * back into lines of the source file, so that all findings end in `faults`, which is printed last
 * and decides the exit code.
 */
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
 * Reports English texts in the code that belong into the dictionary, and sentences that templates
 * join from pieces, since other languages order them differently.
 */
const faults: string[] = [];
type Dictionary = Record<string, Record<string, string>>;
const english = JSON.parse(readFileSync('src/i18n/en.json', 'utf8')) as Dictionary;
/**
 * Texts that equal a dictionary text are allowed: the cloud sends them, and the screen translates
 * them.
 */
const dictionaryTexts = new Set(Object.values(english).flatMap((texts) => Object.values(texts)));

/**
 * Two letters in a row, in any script. Signs, numbers and single letters such as "%" or "5 m"
 * therefore need no translation.
 */
const word = /\p{L}{2}/u;
/**
 * The name after the dot may be empty, so the first half of a composed key, such as "Page.",
 * passes too.
 */
const dictionaryKey = /^(common|[A-Z]\w*)\.\w*$/;
/** Attributes and properties whose text the user sees or hears. */
const textProperty =
  /^(aria-label|alt|title|subtitle|label|head|heading|text|message|placeholder)$/;
/** Starts with a capital letter and goes on in lower case. */
const sentence = /^\p{Lu}(\p{Ll}\S*)? (.* )?\p{Ll}{2,}[.,:!?]?( |$)/u;
/** Calls whose text the user sees; texts in other calls are for developers. */
const userMessageCall = /\b(say|alerts?|toasts?|prompt\w*)\b/;

/**
 * The comparison is exact, including blanks and punctuation: "Save" in the dictionary does not
 * cover "Save:".
 */
const isUntranslated = (text: string) => !dictionaryKey.test(text) && !dictionaryTexts.has(text);

const getExpressions = (ast: Interpolation): AST[] => ast.expressions;

/** The literal texts that a template expression may show. */
function findShownTexts(ast: AST): string[] {
  // Bindings arrive in this wrapper. Without unwrapping it, no case below would match and the
  // result would be empty.
  if (ast instanceof ASTWithSource) return findShownTexts((ast as ASTWithSource).ast);
  if (ast instanceof LiteralPrimitive) return typeof ast.value === 'string' ? [ast.value] : [];
  if (ast instanceof ParenthesizedExpression) return findShownTexts(ast.expression);
  // The condition itself is never displayed: `mode === 'Auto' ? 'On' : 'Off'` yields only "On" and
  // "Off".
  if (ast instanceof Conditional) return [ast.trueExp, ast.falseExp].flatMap(findShownTexts);
  if (ast instanceof Interpolation)
    return [...ast.strings, ...getExpressions(ast).flatMap(findShownTexts)];
  // Only the piped value counts, not the arguments of the pipe. A key before `translate` is
  // returned as well, but `isUntranslated` lets it pass.
  if (ast instanceof BindingPipe) return findShownTexts(ast.exp);
  const isJoin = ast instanceof Binary && ['+', '||', '??'].includes(ast.operation);
  return isJoin ? [ast.left, ast.right].flatMap(findShownTexts) : [];
}

const removeParentheses = (ast: AST): AST =>
  ast instanceof ParenthesizedExpression ? removeParentheses(ast.expression) : ast;
const isTranslation = (ast: AST) => {
  const inner = removeParentheses(ast);
  return inner instanceof BindingPipe && inner.name === 'translate';
};
/** The parts of a concatenation or interpolation, without blanks. */
function splitIntoPieces(ast: AST): (AST | string)[] {
  // Has to come first here too, or a whole binding would count as one piece and never as joined.
  if (ast instanceof ASTWithSource) return splitIntoPieces((ast as ASTWithSource).ast);
  if (ast instanceof Interpolation)
    return ast.strings
      .flatMap((text, index) => [text, ...getExpressions(ast).slice(index, index + 1)])
      .filter((piece) => typeof piece !== 'string' || piece.trim());
  if (ast instanceof Binary && ast.operation === '+')
    return [ast.left, ast.right].flatMap(splitIntoPieces);
  // Anything else stays one piece, for example a pipe, a property or a conditional.
  if (!(ast instanceof LiteralPrimitive)) return [ast];
  // Blank literals vanish, so that `a + ' ' + b` leaves a and b as direct neighbours.
  return String(ast.value).trim() ? [String(ast.value)] : [];
}
/** Whether a translated text is joined with another value into one sentence. */
const isJoinedSentence = (ast: AST) =>
  splitIntoPieces(ast).some((one, index, all) => {
    // Undefined after the last piece, which then has no neighbour to be joined with.
    const next = all[index + 1];
    // Two values must touch. `{{ 'Page.state' | translate }}: {{ state }}` is allowed, since the
    // colon remains as a text between them; with only a blank there it is a fault.
    const areValues = typeof one !== 'string' && next !== undefined && typeof next !== 'string';
    return areValues && (isTranslation(one) || isTranslation(next));
  });

type Place = Pick<TmplAstText, 'sourceSpan'>;

class TemplateChecker extends TmplAstRecursiveVisitor {
  /**
   * Offsets count from the start of the template's text, not of the file; the caller adds the
   * position of the literal.
   */
  readonly found: [offset: number, fault: string][] = [];
  private addFault = ({ sourceSpan }: Place, fault: string) =>
    this.found.push([sourceSpan.start.offset, fault]);
  private check(place: Place, texts: string[]) {
    for (const text of texts)
      if (word.test(text) && isUntranslated(text)) this.addFault(place, text);
  }
  private checkExpression(place: Place, ast: AST) {
    this.check(place, findShownTexts(ast));
    if (isJoinedSentence(ast))
      this.addFault(place, `joined from pieces: ${(ast as ASTWithSource).source}`);
  }
  override visitText = (text: TmplAstText) => this.check(text, [text.value]);
  override visitBoundText = (text: TmplAstBoundText) => this.checkExpression(text, text.value);
  override visitTextAttribute(attribute: TmplAstTextAttribute) {
    if (textProperty.test(attribute.name)) this.check(attribute, [attribute.value]);
  }
  override visitBoundAttribute(attribute: TmplAstBoundAttribute) {
    if (textProperty.test(attribute.name)) this.checkExpression(attribute, attribute.value);
  }
}

function readText(node: ts.Node): string | undefined {
  if (ts.isStringLiteralLike(node)) return node.text;
  if (!ts.isTemplateExpression(node)) return undefined;
  // Each inserted value becomes "…", so `Hello ${name}!` is judged as "Hello …!".
  return node.head.text + node.templateSpans.map(({ literal }) => `…${literal.text}`).join('');
}

/**
 * Guards `userMessageCall`: if the message services were renamed, their texts would otherwise go
 * unnoticed.
 */
let hasUserMessages = false;
for (const file of globSync('src/app/**/*.ts', {
  exclude: ['**/*.spec.ts', 'src/app/platform/**'],
})) {
  // The last argument sets the parent links, which `visit` and `getText` rely on.
  const source = ts.createSourceFile(
    file,
    readFileSync(file, 'utf8'),
    ts.ScriptTarget.Latest,
    true,
  );
  const addFault = (position: number, text: string) => {
    const { line } = source.getLineAndCharacterOfPosition(position);
    faults.push(`${file}:${line + 1}: ${text.trim().replace(/\s+/g, ' ')}`);
  };
  const visit = (node: ts.Node): void => {
    const { parent } = node;
    const text = readText(node);
    // `visit` must return nothing here, because `forEachChild` stops at the first truthy result.
    if (text === undefined) return ts.forEachChild(node, visit);
    const name = parent && ts.isPropertyAssignment(parent) ? parent.name.getText() : '';
    if (name === 'template') {
      const template = new TemplateChecker();
      tmplAstVisitAll(template, parseTemplate(text, file).nodes);
      // The added 1 skips the opening quote or backtick.
      for (const [offset, fault] of template.found) addFault(node.getStart() + 1 + offset, fault);
    } else if (name !== 'styles') {
      const isArgument = ts.isCallExpression(parent) || ts.isNewExpression(parent);
      const isForUser = isArgument && userMessageCall.test(parent.expression.getText());
      hasUserMessages ||= isForUser;
      // A property such as `title` needs just one capitalised word, like "Rooms". Elsewhere a text
      // must look like a sentence, or names and identifiers would be reported.
      const isUserText =
        sentence.test(text) || (textProperty.test(name) && /^\p{Lu}\p{Ll}/u.test(text));
      // `new Error('No connection found')` is skipped as an argument of a call that is not for
      // users, whereas a text in a variable or property is checked.
      if ((isForUser || !isArgument) && isUserText && isUntranslated(text))
        addFault(node.getStart(), text);
    }
  };
  visit(source);
}
if (!hasUserMessages)
  faults.push(
    'No messages to users were found: update the pattern in tools/check-hardcoded-texts.ts',
  );
for (const fault of faults) console.error(fault);
process.exitCode = faults.length ? 1 : 0;
