using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Things;

namespace Corvane.Game.Town;

/// <summary>Everybody below stands there for as long as it is there, and each is busy with something of his own.</summary>
public sealed class Onlookers : Component
{
    private const float Apart = 0.37f;

    /// <summary>What they do, one after the other and then from the beginning.</summary>
    public List<ClipTransition> does = [];

    /// <summary>What each of them has in his hands.</summary>
    public string holds = "";

    protected override void OnStart()
    {
        List<ClipPlayer> people = [];
        Object.GetAllBelow(people, true);
        for (int i = 0; i < people.Count && does.Count > 0; i++)
        {
            // Nobody chews in step.
            if (people[i].Play(does[i % does.Count]) is { } clip)
            {
                clip.NormalizedTime = i * Apart % 1f;
            }

            if (holds.Length > 0 && HeldThing.Give(people[i], holds) is { } held)
            {
                held.InBothHands = held.NeedsBothHands;
            }
        }
    }
}
