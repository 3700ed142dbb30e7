using Corvane.Engine.Content;
using Corvane.Game.Core;
using Corvane.Game.Minigames.Songs;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps;

/// <summary>Takes the player to the studio for one song, once everybody has said what he had to say, and back.</summary>
public sealed class StartMusicMinigameAction : ActionTask
{
    /// <summary>Its title, or the name of its recording.</summary>
    public string songName = "";
    [MustBeSet] public SceneSO? musicStudioScene;

    /// <summary>What is said to him when he is back: "won" or "lost".</summary>
    public string words = "";

    public override string Summary => "🎵 Start Music Minigame" + (songName.Length == 0 ? " (song not set!)" : $" ({songName})");

    protected override void Execute()
    {
        if (Service<GameManager>() is not { CurrentScene: { } scene } game)
        {
            Fail("GameManager / CurrentScene not found!", true);
        }
        else if (songName.Length == 0)
        {
            Fail("Song name not set!", true);
        }
        else if (game.GetPlayer() is not { } player)
        {
            Fail("Player not found — cannot capture return position!", true);
        }
        else
        {
            MusicSocialMatch.Begin(game, songName, musicStudioScene!, scene, player.Transform.Position, player.Transform.Rotation, words);
            EndAction();
        }
    }
}
