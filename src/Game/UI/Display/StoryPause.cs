using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Kit;
using Corvane.Game.Player;

namespace Corvane.Game.UI.Display;

/// <summary>
/// A chapter's page belongs to the story, not to the street: as long as it lies over the picture nobody walks behind it, and the key
/// that goes on in talks goes on here.
/// </summary>
public sealed class StoryPause : Component
{
    private const string Reads = "story";

    [Inject] private IPlayerService _players = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private UserInterface _interface = null!;
    [Inject] private GameManager _game = null!;

    private DayTransitionUI? _banner;
    private PlayerManager? _held;

    protected override void OnFrame()
    {
        _banner ??= Get<DayTransitionUI>();
        bool isRead = _banner is { IsToBeRead: true } && !_fights.IsCombatModeEnabled && !_game.IsLoading && _interface.TopScreen == null;
        if (!isRead || !_held.IsAlive())
        {
            LetGo();
        }

        if (!isRead)
        {
            return;
        }

        if (_held == null && _players.PlayerManager is { IsRiding: false } player)
        {
            _held = player;
            player.Hold(Reads, PlayerFreedom.Walk);
        }

        if (_held?.Input.move != Vector2.Zero)
        {
            _banner!.PassBy();
        }

        if (_interface.Actions[Actions.Interface]["Submit"].WasPressed)
        {
            _banner!.PutAway();
        }
    }

    protected override void OnDisable() => LetGo();

    private void LetGo()
    {
        if (_held.IsAlive())
        {
            _held.Release(Reads);
        }

        _held = null;
    }
}
