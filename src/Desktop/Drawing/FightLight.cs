using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;

namespace Corvane.Desktop.Drawing;

/// <summary>While somebody fights, a lamp beside the lens takes all fighters out of the night, and what lies behind them grows darker.</summary>
internal sealed class FightLight(CombatModeRegistry fights)
{
    private const float ComesIn = 0.5f, Strength = 0.35f, Aside = 0.6f, Up = 0.6f;

    /// <summary>Behind the farther fighter darkness begins after so many metres, and is whole after so many.</summary>
    private const float From = 1f, Whole = 7f, MostDarkness = 0.14f;

    /// <summary>So much more the picture's corners darken.</summary>
    private const float Corners = 0.18f;

    /// <summary>At night the ground between the two is lit so far around, and so much; where lamps shine, less.</summary>
    public const float PoolMetres = 5f;
    private const float PoolStrength = 0.75f, LitByLamps = 1.6f;

    /// <summary>Another opponent may stand much nearer: the darkness follows him by so many metres a second.</summary>
    private const float Follows = 8f;

    private static readonly Vector3 s_light = new(1f, 0.93f, 0.84f), s_pool = new(0.34f, 0.29f, 0.24f);

    private Vector3 _way;
    private float _farthest;

    /// <summary>How much of it there is: it comes and goes with the fight.</summary>
    public float Share { get; private set; }

    public void Update(in CameraView view, Vector3? player, Vector3? opponent, float seconds)
    {
        Share = Maths.MoveToward(Share, fights.IsCombatModeEnabled ? 1f : 0f, seconds / ComesIn);
        if (Share <= 0f)
        {
            _farthest = 0f;
            return;
        }

        _way = Vector3.Transform(Vector3.UnitX, view.Rotation) * Aside + Vector3.UnitY * Up;
        float farthest = MathF.Max(Before(view, player), Before(view, opponent));
        _farthest = _farthest <= 0f ? farthest : Maths.MoveToward(_farthest, farthest, Follows * seconds);
    }

    /// <summary>What the last pass darkens: how much at most, from where, to where, and how much more the corners.</summary>
    public Vector4 Darkness(in SkyLight sky) => new(MostDarkness * Share * sky.LampLight, _farthest + From, _farthest + Whole, Corners * Share * sky.LampLight);

    /// <summary>The light on the ground: its colour, and how much of it there is.</summary>
    /// <param name="lamps">What falls there already.</param>
    public Vector4 Pool(in SkyLight sky, Vector3 lamps) => new(s_pool, PoolStrength * Share * sky.LampLight * DarkAmong(lamps));

    private static float DarkAmong(Vector3 lamps) => Maths.Clamp01(1f - MathF.Max(lamps.X, MathF.Max(lamps.Y, lamps.Z)) / LitByLamps);

    /// <summary>Adds the lamp to what already falls on somebody, if he fights.</summary>
    /// <param name="strength">How strongly a lamp of his own would shine on him.</param>
    public bool Add(PersonFigure person, Vector3 eye, float strength, ref Vector3 light, ref Vector3 toLamps)
    {
        if (Share <= 0f || person.GetAbove<FighterBody>(true) == null)
        {
            return false;
        }

        Vector3 own = s_light * (Strength * strength * Share);
        float share = own.Length() / MathF.Max(1e-4f, own.Length() + light.Length());
        toLamps = Maths.Normalize(Vector3.Lerp(toLamps, Maths.Normalize(Maths.Level(eye - person.Transform.Position)) + _way, share));
        light = Vector3.Max(light, own);
        return true;
    }

    private static float Before(in CameraView view, Vector3? place) => place is { } at ? Vector3.Dot(at - view.Position, view.Forward) : 0f;
}
