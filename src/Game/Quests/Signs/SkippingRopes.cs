using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Game.Player;

namespace Corvane.Game.Quests.Signs;

/// <summary>The ropes of two who skip together: each comes round once for every sign of the game beside it (<see cref="Practice"/>).</summary>
public sealed class SkippingRopes : Component
{
    private const float HandHeight = 0.92f, Long = 1.5f, BehindHeels = 55f;

    public string mesh = "props/skiprope";

    [Inject] private IPlayerService _players = null!;

    private Practice? _game;
    private SceneObject? _his, _own;

    protected override void OnStart() => _game = Get<Practice>();

    protected override void OnFrame()
    {
        bool isPlaying = _game is { IsPlaying: true };
        Swing(ref _his, isPlaying ? Transform : null);
        Swing(ref _own, isPlaying ? _players.PlayerTransform : null);
    }

    protected override void OnDestroy()
    {
        Swing(ref _his, null);
        Swing(ref _own, null);
    }

    /// <summary>From behind his heels over his head, and under his feet.</summary>
    private void Swing(ref SceneObject? rope, Transform? body)
    {
        if (body == null)
        {
            rope?.Destroy();
            rope = null;
            return;
        }

        if (!rope.IsAlive())
        {
            rope = World.Create("Rope", scene: Object.Scene);
            rope.Add<MeshRenderer>().Meshes = [mesh];
            rope.Transform.LocalScale = new Vector3(1f, Long, 1f);
        }

        rope.Transform.Place(body.Position + Vector3.UnitY * HandHeight + body.Forward * 0.1f, Maths.Turn(body.Yaw, BehindHeels + 360f * _game!.SignPassed));
    }
}
