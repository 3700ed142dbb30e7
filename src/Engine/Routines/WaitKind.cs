/*
 * Selects which check lets a waiting routine take its next step.
 */
namespace Corvane.Engine;

internal enum WaitKind
{
    Frame,
    Seconds,
    UnscaledSeconds,
    Condition,
    Operation,
    FixedStep,
    EndOfFrame,
}
