/*
 * Tells which JSON shape a parsed ContentValue had, with Nothing for null.
 */
namespace Corvane.Engine.Content;

public enum ContentKind
{
    Nothing,
    Switch,
    Number,
    Text,
    List,
    Record,
}
