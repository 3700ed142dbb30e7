using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Game.Social;
using Corvane.Game.Things;

namespace Corvane.Game.Town;

/// <summary>Everybody below stands there for as long as it is there, and each is busy with something of his own.</summary>
public sealed class Onlookers : Component
{
    private const float Apart = 0.37f, Chest = 1.2f;

    /// <summary>Hands close on what they hold once the clips have moved them.</summary>
    private const int HookOrder = 5;

    /// <summary>What they do, one after the other and then from the beginning.</summary>
    public List<ClipTransition> does = [];

    /// <summary>What each of them has in his hands.</summary>
    public string holds = "";

    /// <summary>Whether they talk with each other, and have no eyes for anybody else.</summary>
    public bool areInTalk;

    /// <summary>What throws light on their faces, and which.</summary>
    public SceneObject? litFrom;
    public Color light = new(0.62f, 0.64f, 0.72f);

    protected override void OnStart()
    {
        List<ClipPlayer> people = [];
        Object.GetAllBelow(people, true);
        for (int i = 0; i < people.Count && does.Count > 0; i++)
        {
            // Nobody chews in step.
            ClipTransition act = does[i % does.Count];
            if ((holds.Length == 0 && act.Clip is { } own ? people[i].Play(Stances.Vary(Host, people[i], own), act.Fade) : people[i].Play(act)) is { } clip)
            {
                clip.NormalizedTime = i * Apart % 1f;
            }

            if (holds.Length == 0 && act.Clip is { Name: { } name } && (areInTalk || name is "idle" or "idle_2" || Stances.IsStanding(name) || Stances.IsSitting(name)))
            {
                people[i].Object.Add<Attention>().Partner = areInTalk ? Facing(people, people[i].Transform) : null;
            }

            if (litFrom != null && people[i].GetBelow<PersonFigure>(true) is { } figure)
            {
                figure.OwnLamp = (light.Rgb, Maths.Normalize(litFrom.Transform.Position - (figure.Transform.Position + Vector3.UnitY * Chest)));
            }

            if (holds.Length > 0 && HeldThing.Give(people[i], holds) is { } held)
            {
                held.InBothHands = held.NeedsBothHands;
                people[i].AddHook(held.BringHands, HookOrder);
            }
        }
    }

    /// <summary>The nearest of them before his face.</summary>
    private static Transform? Facing(List<ClipPlayer> people, Transform who) =>
        people.Select(static other => other.Transform).Where(other => other != who && Vector3.Dot(other.Position - who.Position, who.Forward) > 0f)
            .MinBy(other => Vector3.DistanceSquared(other.Position, who.Position));
}
