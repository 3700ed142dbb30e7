/*
 * Picks a point level with him and away from the player at the start, follows a footpath there
 * frame by frame, and destroys the object after a fixed time, arrived or not.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Walking;

/// <summary>Somebody who has seen enough: he runs away from the player, and is gone.</summary>
public sealed class RunsOff : Component
{
    private const float Speed = 5.6f, TurnSpeed = 700f, Far = 26f, GoneAfter = 7f;

    public ClipTransition? runs;

    [Inject] private IPlayerService _players = null!;

    private Footpath _way = null!;

    protected override void OnWake() => _way = new Footpath(this, TurnSpeed);

    protected override void OnStart()
    {
        Vector3 from = Maths.Level(Transform.Position - (_players.PlayerTransform?.Position ?? Transform.Position));
        // Without a player, or with one on the same spot, the difference is zero and normalizing
        // it would give NaN.
        from = from == Vector3.Zero ? Transform.Forward : Vector3.Normalize(from);
        // Tries straight away first, then alternate sides ever wider (0, -22, 44, -66, up to -154
        // degrees), until a way is under way.
        for (int turn = 0; turn < 8 && _way.IsOver; turn++)
        {
            _way.SetOut(Transform.Position + Vector3.Transform(from * Far, Maths.Turn((turn % 2 == 0 ? turn : -turn) * 22f)));
        }

        Object.Get<ClipPlayer>()?.Play(runs);
        Object.DestroyAfter(GoneAfter);
    }

    protected override void OnFrame() => _way.Go(Speed);
}
