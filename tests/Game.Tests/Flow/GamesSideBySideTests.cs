using System.Reflection;
using System.Runtime.CompilerServices;
using System.Text.Json;
using System.Text.RegularExpressions;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Engine.Storage;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Start;

namespace Corvane.Game.Tests.Flow;

/// <summary>Several games can run in one process, as they do in these tests: what happens in one changes nothing in another.</summary>
public sealed class GamesSideBySideTests
{
    /// <summary>What may change although all games share it.</summary>
    private static readonly string[] s_harmless =
    [
        // The look of the program; every game sets the same.
        $"{nameof(InterfaceStyle)}.{nameof(InterfaceStyle.Current)}",

        // Each thread has its own, for the length of one call.
        $"{nameof(Serializer)}.t_metNoNumber",
        "PackedSound.s_reader",

        // Looks for the cause of long pictures, thread by thread, when somebody asks for it.
        "Effort.s_clock", "Effort.s_pieces", "Effort.s_told",

        // What is known of a class, which is the same for everybody.
        "Container.s_plans", "AuthoredFields.s_known", "Copier.s_fixed",

        // Nobody paints on the one, nobody wakes the other.
        $"{nameof(Picture)}.{nameof(Picture.Blank)}", "Routine.Ended",

        // What is printed on the one keyboard that all games share.
        "KeyNames.s_names",

        // Which files of the one built content are still being made.
        "ComingFiles.s_coming", "ComingFiles.Awaited", "ComingFiles.Meanwhile",

        // Found by an object that belongs to one game.
        "CombatStyleTree.s_trees",
        $"{nameof(CharacterCombat)}.s_receivers", $"{nameof(CharacterCombat)}.s_states",

        // The solid shapes of the one built content, which nothing changes once they are read.
        "Scenery.s_solids",
    ];

    [Fact]
    public void A_static_holds_nothing_that_a_game_can_change()
    {
        const BindingFlags statics = BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
        string[] shared = [.. new[] { typeof(Host).Assembly, typeof(CorvaneGame).Assembly }
            .SelectMany(assembly => assembly.GetTypes()).Where(type => !type.ContainsGenericParameters && !type.IsDefined(typeof(CompilerGeneratedAttribute)))
            .SelectMany(type => type.GetFields(statics))
            .Where(field => !field.IsLiteral && (!field.IsInitOnly || CanChange(field.FieldType, field.GetValue(null))))
            .Select(field => $"{field.DeclaringType!.Name}.{(field.Name[0] == '<' ? field.Name[1..field.Name.IndexOf('>')] : field.Name)}").Except(s_harmless)];
        Assert.True(shared.Length == 0, "Every game in the process would share " + string.Join(", ", shared));
    }

    /// <summary>Tables count as written once: arrays, and all that is only offered for reading.</summary>
    private static bool CanChange(Type type, object? value)
    {
        if (value == null || type.IsPrimitive || type.IsEnum || type.IsInterface || value is string or Delegate or Type or Regex or JsonSerializerOptions or Serializer)
        {
            return false;
        }

        if (value is Array table)
        {
            return table.Cast<object?>().Any(item => CanChange(type.GetElementType()!, item));
        }

        for (Type? at = value.GetType(); at != null; at = at.BaseType)
        {
            FieldInfo[] fields = at.GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly);
            if (fields.Any(field => (!at.IsValueType && !field.IsInitOnly) || CanChange(field.FieldType, field.GetValue(value))))
            {
                return true;
            }
        }

        return false;
    }
}
