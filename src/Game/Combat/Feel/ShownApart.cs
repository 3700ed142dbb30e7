using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Combat.Feel;

/// <summary>
/// Two who stand chest to chest can't be told apart, so the picture shows each of them a little farther off. Only looks: where
/// they stand, and whom a blow meets, stays as it is.
/// </summary>
public sealed class ShownApart
{
    /// <summary>Nearer than so many metres nobody is shown to anybody else, nor his head to another, whoever leans; and nobody farther off his place.</summary>
    public const float Least = 1f, BetweenHeads = 0.64f;
    private const float MostAside = 0.4f;

    /// <summary>While a blow touches they come nearer, by as much as an uppercut needs.</summary>
    private const float ShareInBlow = 0.76f;

    /// <summary>Metres a second, away from each other and back for a blow.</summary>
    private const float Leaves = 2f, Returns = 3f;

    /// <summary>From so far off nobody leans into anybody, and whoever stands so much higher is somewhere else.</summary>
    private const float Leaning = 1.5f, SameFloor = 0.6f;

    private readonly List<Shown> _fighters = [];

    /// <summary>Forgets whom the last picture had.</summary>
    public void Begin() => _fighters.Clear();

    public void Add(FighterBody body) => _fighters.Add(new Shown(body, body.Get<CharacterCombat>(), body.Get<ClipPlayer>()));

    /// <summary>Moves everybody on whom this picture has.</summary>
    /// <param name="seconds">Since the last one, in the game's time: while a blow freezes it, nobody moves.</param>
    public void Move(float seconds)
    {
        for (int i = 0; i < _fighters.Count; i++)
        {
            for (int j = i + 1; j < _fighters.Count; j++)
            {
                Part(i, j);
            }
        }

        foreach (Shown fighter in _fighters)
        {
            FighterBody body = fighter.Body;
            Vector3 goal = fighter.Aside.Length() > MostAside ? Maths.Normalize(fighter.Aside) * MostAside : fighter.Aside;
            body.ShownAside = Maths.MoveToward(body.ShownAside, goal, (goal.LengthSquared() < body.ShownAside.LengthSquared() ? Returns : Leaves) * seconds);
        }
    }

    private void Part(int one, int other)
    {
        Shown a = _fighters[one], b = _fighters[other];
        Vector3 apart = b.Body.Transform.Position - a.Body.Transform.Position, way = Maths.Level(apart);
        float distance = way.Length();
        if (distance >= Leaning || MathF.Abs(apart.Y) > SameFloor || !Stands(a.Body) || !Stands(b.Body))
        {
            return;
        }

        way = distance > 0.05f ? way / distance : a.Body.Transform.Forward;
        float share = a.Combat is { IsTouching: true } || b.Combat is { IsTouching: true } ? ShareInBlow : 1f;
        float missing = MathF.Max(Least * share - distance, BetweenHeads * share - Vector3.Dot(b.Head - a.Head, way));
        if (missing > 0f)
        {
            way *= missing * 0.5f;
            (_fighters[one], _fighters[other]) = (a with { Aside = a.Aside - way }, b with { Aside = b.Aside + way });
        }
    }

    private static bool Stands(FighterBody body) => !body.IsDown && body.State != FighterState.Paired;

    private readonly record struct Shown(FighterBody Body, CharacterCombat? Combat, ClipPlayer? Clips)
    {
        public Vector3 Aside { get; init; }

        public Vector3 Head => Clips?.PointAt(Bone.Head, Vector3.Zero) ?? Body.Transform.Position;
    }
}
