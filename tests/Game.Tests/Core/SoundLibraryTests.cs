/*
 * Makes sure that sounds the game asks for by name exist in the real library, have enough
 * recordings and come to an end. Called gathers the names from three places: default values of
 * class fields, content files and calls in the source. The test joins them with s_repeated, looks
 * each one up in a host made like the game's, and finally wants a log without errors.
 */
using System.Reflection;
using System.Text.RegularExpressions;
using Corvane.Engine;
using Corvane.Engine.Sound;
using Corvane.Game.Core.Audio;
using Corvane.Game.Start;
using Corvane.Game.Tests.Town;

namespace Corvane.Game.Tests.Core;

public sealed partial class SoundLibraryTests
{
    private const int LeastCopies = 3;

    // Heard many times in a row: the same recording each time would sound like a machine.
    private static readonly string[] s_repeated =
    [
        "Block", "BodyRoll", "BoxingSwing", "Drop", "EnemyGrunt", "Hurt", "PlayerCough", "PlayerGrunt", "Punch", "PunchLight", "PunchMedium", "PunchStrong",
        "ShieldBreak", "Woosh", "Step_asphalt", "Step_grass", "Step_tile", "Step_wood",
    ];

    [Fact]
    public void EverySoundThatTheGameCallsIsThere()
    {
        string saves = Directory.CreateTempSubdirectory("corvane-sounds-").FullName;
        using (Host host = CorvaneGame.Create(saves, isDeveloper: false, isDeterministic: true, seed: 1))
        {
            SoundLibrary library = host.Assets.Get<SoundLibrary>("sound/library")!;
            // Called is lazy and scans everything each time it is enumerated, so its names are
            // gathered once.
            string[] found = [.. Called().Distinct()];
            // Guards the scan itself: if a pattern stopped matching, few names would be found and
            // the checks below would pass without testing much.
            Assert.True(found.Length > 20, $"Only {found.Length} calls of sounds were found.");
            string[] called = [.. found.Union(s_repeated)];
            // Comes before the loop, so that a missing name is reported as such and the item there
            // is not null.
            Assert.DoesNotContain(called, name => !library.TryGet(name, out _));
            foreach (string name in called)
            {
                library.TryGet(name, out AudioItem? item);
                // At least one recording is needed even for rare sounds, which also makes clip[0]
                // below possible.
                Assert.True(item!.clip.Length >= (s_repeated.Contains(name) ? LeastCopies : 1), $"'{name}' has {item.clip.Length} recordings.");
                Assert.True(Array.TrueForAll(item.clip, clip => clip.Length > 0.02f), $"'{name}' is empty.");

                // Nobody could stop a loop that sounds at a place; music is stopped by its name.
                Assert.True(!item.loop || item.clip[0] is MusicClip, $"'{name}' never ends.");
            }

            Assert.Empty(host.Log.Lines.Where(line => line.Level == LogLevel.Error).Select(line => line.Text));
        }

        Directory.Delete(saves, true);
    }

    /// <summary>What classes call by default, what content files put in its place, and what code names outright.</summary>
    private static IEnumerable<string> Called()
    {
        string root = MargaHarapanTests.Laid.Repository;
        var fields = new HashSet<string>(StringComparer.OrdinalIgnoreCase);
        // Only classes that can be created are of use, because the default names are read from a
        // fresh instance.
        foreach (Type type in typeof(CorvaneGame).Assembly.GetTypes().Where(type => type is { IsClass: true, IsAbstract: false, ContainsGenericParameters: false }))
        {
            FieldInfo[] named = [.. type.GetFields(BindingFlags.Instance | BindingFlags.Public).Where(field => field.FieldType == typeof(string) && SoundField().IsMatch(field.Name))];
            if (named.Length == 0 || type.GetConstructor([]) == null)
            {
                continue;
            }

            object fresh = Activator.CreateInstance(type)!;
            foreach (FieldInfo field in named)
            {
                // The field is noted even if its default is empty, since a content file may still
                // fill it. The content loop depends on this set, so the types have to come first.
                fields.Add(field.Name);
                if (field.GetValue(fresh) is string { Length: > 0 } name)
                {
                    yield return name;
                }
            }
        }

        foreach (string file in Directory.EnumerateFiles(Path.Combine(root, "content"), "*.json", SearchOption.AllDirectories))
        {
            foreach (Match match in AuthoredText().Matches(File.ReadAllText(file)))
            {
                // Keys are compared by name alone and without regard to case, so "hitSound" in a
                // file matches a field HitSound of any class.
                if (fields.Contains(match.Groups[1].Value))
                {
                    yield return match.Groups[2].Value;
                }
            }
        }

        foreach (string file in Directory.EnumerateFiles(Path.Combine(root, "src", "Game"), "*.cs", SearchOption.AllDirectories))
        {
            foreach (Match match in PlayedOutright().Matches(File.ReadAllText(file)))
            {
                yield return match.Groups[1].Value;
            }
        }
    }

    /// <summary>
    /// Matches names that end in sfx, sound, sfxName or soundName: "HitSfx" does, "SoundVolume"
    /// does not.
    /// </summary>
    [GeneratedRegex("(sfx|sound)(name)?$", RegexOptions.IgnoreCase)]
    private static partial Regex SoundField();

    [GeneratedRegex("\"(\\w+)\": \"([^\"]+)\"")]
    private static partial Regex AuthoredText();

    /// <summary>
    /// Finds only names written as a literal first argument; names held in variables must come from
    /// the fields or the content.
    /// </summary>
    [GeneratedRegex("PlaySFX(?:AtPosition)?\\(\"(\\w+)\"")]
    private static partial Regex PlayedOutright();
}
