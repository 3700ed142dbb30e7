using Corvane.Engine;
using Corvane.Engine.Sound;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Tests.Core;

public sealed class SoundLibraryTests
{
    private const int LeastCopies = 3;

    private static readonly string[] s_called =
    [
        "ButtonClick", "ButtonPop", "Buy", "ChapterStart", "CharacterReveal", "Click", "Close", "EnemyIntro", "ObjectiveReveal", "PlayerIntro",
        "PoisonCloud", "RewardReveal", "ScoreCount", "VictoryOpen", "ui_open", "ui_close",
        "BossBGM", "CombatBGM", "CombatBGM_School", "CombatBGM_Heritage", "CombatBGM_Strays", "CombatBGM_Crown",
    ];

    // Heard many times in a row: the same recording each time would sound like a machine.
    private static readonly string[] s_repeated =
    [
        "Block", "BodyRoll", "BoxingSwing", "Drop", "EnemyGrunt", "Hurt", "PlayerCough", "PlayerGrunt", "Punch", "PunchLight", "PunchMedium", "PunchStrong",
        "ShieldBreak", "Woosh", "Step_asphalt", "Step_grass", "Step_metal", "Step_tile", "Step_wood",
    ];

    [Fact]
    public void EverySoundThatTheGameCallsIsThere()
    {
        string saves = Directory.CreateTempSubdirectory("corvane-sounds-").FullName;
        using (Host host = CorvaneGame.Create(saves, isDeveloper: false, isDeterministic: true, seed: 1))
        {
            SoundLibrary library = host.Assets.Get<SoundLibrary>("sound/library")!;
            foreach (string name in s_called.Concat(s_repeated))
            {
                Assert.True(library.TryGet(name, out AudioItem? item), $"There is no sound '{name}'.");
                Assert.True(item.clip.Length >= (s_repeated.Contains(name) ? LeastCopies : 1), $"'{name}' has {item.clip.Length} recordings.");
                Assert.True(Array.TrueForAll(item.clip, clip => clip.Length > 0.02f), $"'{name}' is empty.");

                // Nobody could stop a loop that sounds at a place; music is stopped by its name.
                Assert.Equal(item.clip[0] is MusicClip, item.loop);
            }

            Assert.Empty(host.Log.Lines.Where(line => line.Level == LogLevel.Error).Select(line => line.Text));
        }

        Directory.Delete(saves, true);
    }
}
