using System.Diagnostics.CodeAnalysis;
using Corvane.Engine;
using Corvane.Game.Friends;

namespace Corvane.Game.Steps.Unused;

/// <summary>What every task about friendship asks first.</summary>
internal static class Acquaintances
{
    public static string? Missing(RelationshipSystemManager? registry) => registry == null ? "RelationshipSystemManager not found!" : null;

    /// <summary>Why nobody can be asked about this person; nothing if he can.</summary>
    public static string? Problem(RelationshipSystemManager registry, string id) =>
        id.Length == 0 ? "Character ID is empty!" : null;

    /// <summary>Finds how well the player and somebody know each other, or tells the log who asked in vain, and why.</summary>
    public static bool TryFind(RelationshipSystemManager registry, string id, string task, Log log, [NotNullWhen(true)] out RelationshipData? data)
    {
        string? problem = Problem(registry, id);
        data = problem == null ? registry.GetRelationshipData(id) : null;
        if (data == null)
        {
            log.Warning($"[{task}] {problem ?? "No relationship data found for " + id}");
        }

        return data != null;
    }
}
