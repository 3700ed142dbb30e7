using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.Talk.Staging;

/// <content>What a game needs that the people of a talk play in the middle of it.</content>
public sealed partial class TalkStage
{
    /// <summary>Who is there, from left to right.</summary>
    internal IEnumerable<string> People => _actors.Select(static actor => actor.Person);

    internal void Let(PersonMark mark) => Apply(mark, 0f);

    internal void LookAll(string person)
    {
        foreach (StageActor actor in _actors)
        {
            if (actor.Person != person)
            {
                LookAt(actor, person);
            }
        }
    }

    /// <summary>Who plays somebody here: he himself, a guest, or the player.</summary>
    internal SceneObject? BodyOf(string person) => ActorOf(person)?.Object;

    internal Vector3? EyesOf(string person) => ActorOf(person)?.Eyes;
}
