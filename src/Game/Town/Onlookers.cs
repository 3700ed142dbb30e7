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
}
