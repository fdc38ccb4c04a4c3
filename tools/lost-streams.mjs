/**
 * Finds calls that answer an Observable to which nobody subscribes: such a call does nothing, without any error. Also finds
 * them behind `void`, `await`, `a && b` and `a ? b : c`, and as the result of a function whose result is ignored.
 */
import ts from 'typescript';

/** Whether a type is an Observable. Subjects and emitters do not count: others have subscribed to them elsewhere. */
const isStream = (type) =>
  type.isUnion()
    ? type.types.some(isStream)
    : Boolean(type.getProperty('subscribe') && type.getProperty('pipe') && !type.getProperty('next'));

const { AmpersandAmpersandToken, BarBarToken, QuestionQuestionToken } = ts.SyntaxKind;
const LOGICAL = [AmpersandAmpersandToken, BarBarToken, QuestionQuestionToken];

/** The calls whose result may be the value of an expression. */
function callsIn(node) {
  if (ts.isCallExpression(node)) return [node];
  if (ts.isConditionalExpression(node)) return [...callsIn(node.whenTrue), ...callsIn(node.whenFalse)];
  if (ts.isBinaryExpression(node)) return LOGICAL.includes(node.operatorToken.kind) ? callsIn(node.right) : [];
  const isAround = ts.isParenthesizedExpression(node) || ts.isVoidExpression(node) || ts.isAwaitExpression(node);
  return isAround ? callsIn(node.expression) : [];
}

function dropsAnswer(arrow, checker) {
  const signatures = checker.getContextualType(arrow)?.getCallSignatures() ?? [];
  return signatures.length > 0 && signatures.every((signature) => signature.getReturnType().flags & ts.TypeFlags.Void);
}

/** The calls of a file whose Observable is lost. Types are only looked up for calls whose result is dropped, which keeps this fast. */
export function lostStreams(file, checker) {
  const lost = new Set();
  const look = (expression) => {
    for (const call of callsIn(expression)) {
      const type = checker.getTypeAtLocation(call);
      if (isStream(checker.getAwaitedType(type) ?? type)) lost.add(call);
    }
  };
  const visit = (node) => {
    if (ts.isExpressionStatement(node) || ts.isVoidExpression(node)) look(node.expression);
    else if (ts.isArrowFunction(node) && !ts.isBlock(node.body) && dropsAnswer(node, checker)) look(node.body);
    ts.forEachChild(node, visit);
  };
  visit(file);
  return [...lost];
}
