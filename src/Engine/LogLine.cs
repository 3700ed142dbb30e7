/*
 * Carries one written line to listeners, stamped with its frame.
 */
namespace Corvane.Engine;

public readonly record struct LogLine(LogLevel Level, string Text, long Frame);
