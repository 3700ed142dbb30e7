/*
 * Plays a stretch of the real game from a script and checks through its sound diaries that what
 * happens on screen is heard, then checks which music each gang gets in a fight. The script goes
 * from the main menu through a new game, rewards, a door and a street fight, and its last lines
 * ask the diaries. PlayScript writes its records into a temporary folder, which Dispose removes.
 */
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Play;

namespace Corvane.Game.Tests.Sound;

public sealed class SeenAndHeardTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-heard-").FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    [Fact]
    public void What_is_seen_is_heard_at_once()
    {
        // The order matters: the waits on IsLoading keep a step from running in a scene that isn't
        // there yet, and the expect lines come last, after the fight and four more seconds, so
        // they judge the whole run.
        string[] script = """
            wait until MainMenuUI and not GameManager.IsLoading 20s
            click "Play"
            wait 0.3s
            click "New game"
            wait until PlayerManager and not GameManager.IsLoading 60s
            wait 1s
            call MoneyManager.AddCurrency("Gold", 10)
            call InventoryManager.AddItem(InventoryManager.Find("egg"))
            call QuestManager.SetObjectiveCompleted("M01", "bus")
            wait 1s
            stand HOUSE_OUTSIDE 0 -0.5 180
            press E
            wait 1s
            wait until not GameManager.IsLoading 60s
            stand CENTRAL_CITY_FROM_CITY 0 18 180
            call EnemySpawner.Challenge("udin")
            wander ably until not EnemyAIManager.IsFightOn 120s
            wait 4s
            expect SoundDiary.Unheard == ""
            expect SoundDiary.Repeated == ""
            expect MusicDiary.BeginningsOf("music/street") == 1
            expect MusicDiary.LayersOf("music/brawl-strays") == 4
            """.Split('\n', StringSplitOptions.TrimEntries);
        var output = new StringWriter();
        PlayResult result = PlayScript.Play(script, new PlayOptions { SoundsFolder = _folder }, output);
        // The message carries the script's output and the first 2500 characters of heard.txt,
        // because the folder is gone once the test is over.
        Assert.True(result.HasSucceeded, $"{output}\n{File.ReadAllText(Path.Combine(_folder, "heard.txt"))[..2500]}");
    }

    /// <summary>
    /// The three schools share one piece, while SchoolBullies gets the plain CombatBGM.
    /// </summary>
    [Theory]
    [InlineData(CharacterFaction.GarudaJaya, "CombatBGM_School")]
    [InlineData(CharacterFaction.NusaPerkasa, "CombatBGM_School")]
    [InlineData(CharacterFaction.BaraSakti, "CombatBGM_School")]
    [InlineData(CharacterFaction.TheHeritage, "CombatBGM_Heritage")]
    [InlineData(CharacterFaction.TheStrays, "CombatBGM_Strays")]
    [InlineData(CharacterFaction.Crown, "CombatBGM_Crown")]
    [InlineData(CharacterFaction.SchoolBullies, "CombatBGM")]
    public void Each_gang_has_its_music(CharacterFaction gang, string music) => Assert.Equal(music, CombatModeManager.FactionCombatBGM(gang));
}
