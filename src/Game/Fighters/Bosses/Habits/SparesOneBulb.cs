using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Effects;
using Corvane.Engine.Graphics;
using Corvane.Game.Things;

namespace Corvane.Game.Fighters.Bosses.Habits;

/// <summary>In the end one bulb is left burning over the place where Galih began. He won't fight near it: whoever stands under it is left in peace.</summary>
public sealed class SparesOneBulb : LeaderHabit
{
    private const float Circle = 3f, Height = 2.7f;
    private const int LastPhase = 3;

    [Inject] private HandThings _things = null!;

    private SceneObject? _bulb;

    internal override bool MayStrike =>
        !_bulb.IsAlive() || Boss.CombatTarget is not { } target || Maths.Level(target.Position - _bulb.Transform.Position).Length() > Circle;

    protected override void OnFrame()
    {
        if (_bulb == null && Boss is { CurrentPhase: LastPhase, CurrentHealth: > 0 })
        {
            _bulb = World.Create("SpareBulb", active: false);
            _bulb.Transform.Position = Boss.PatrolOrigin + Vector3.UnitY * Height;
            _bulb.Add<MeshRenderer>().Meshes = [_things.MeshOf("bulb")];
            _bulb.Add<EffectEmitter>().Effect = "SpareBulb";
            _bulb.SetActive(true);
        }
    }

    protected override void OnDestroy()
    {
        if (_bulb.IsAlive())
        {
            _bulb.Destroy();
        }
    }
}
