/*
 * Grades a log line; only Error adds to Log.ErrorCount.
 */
namespace Corvane.Engine;

public enum LogLevel
{
    Info,
    Warning,
    Error,
}
