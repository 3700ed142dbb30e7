using Corvane.Engine;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Save;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Talk;

/// <summary>Ends a talk as soon as the player has other worries: a journey, a fight, a fall. Another game ends also those that wait.</summary>
public sealed class TalkWatch : Component
{
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private SaveSystemManager _saves = null!;

    private bool _wasFighting;

    protected override void OnWake()
    {
        _notices.Started += Begin;

        _saves.OnReloadFromSave += EndAll;
    }

    protected override void OnDestroy()
    {
        _notices.Started -= Begin;

        _saves.OnReloadFromSave -= EndAll;
    }

    protected override void OnFrame()
    {
        if (_notices.Running is { } talk && (_game.IsLoading || (!_wasFighting && _fights.IsCombatModeEnabled)
            || _players.PlayerManager is not { } player || player.Stats is { CurrentHealth: <= 0f }))
        {
            talk.Stop(false);
        }
    }

    /// <summary>Who talks in the middle of a fight knows that he does.</summary>
    private void Begin() => _wasFighting = _fights.IsCombatModeEnabled;

    private void EndAll()
    {
        var talks = new List<DialogueTreeController>();
        World.FindAll(talks);
        talks.ForEach(static talk => talk.Stop(false));
    }
}
