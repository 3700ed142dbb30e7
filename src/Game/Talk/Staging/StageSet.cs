using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Talk.Staging;

/// <summary>A place that is built for one talk and goes with it, like the inside of a bus. Its front is open: all pictures are taken from there.</summary>
public sealed class StageSet : Component
{
    /// <summary>
    /// Where each stands, from left to right as the cameras see it: metres to the right, up, and towards them. The same number
    /// again, also of what they do and how they are turned, is for after the change.
    /// </summary>
    public List<Vector3> marks = [];

    /// <summary>What each does there with his whole body, by clip: lies, kneels, rows. Nothing where he stands, or sits because the talk seats him.</summary>
    public List<string> does = [];

    /// <summary>Where each is turned, in degrees from the way to the cameras, above 0 to the right as they see it. Without it they turn to each other.</summary>
    public List<float> turned = [];

    /// <summary>How high its floor lies, on a roof for instance. Without it that is the ground on which the player stands.</summary>
    public float level;

    /// <summary>How far around nobody else is seen meanwhile.</summary>
    public float emptyWithin;

    /// <summary>Who changes his clothes here, and what he wears otherwise, part by part.</summary>
    public string dressed = "";
    public List<string> clothes = [];

    private readonly List<StageActor> _actors = [];

    internal Vector3 MarkOf(int index) =>
        Transform.Position + Vector3.Cross(Vector3.UnitY, -Transform.Forward) * marks[index].X + Vector3.UnitY * marks[index].Y + Transform.Forward * marks[index].Z;

    /// <summary>Lets something on the stage be seen from now on, by its name.</summary>
    [Callable]
    public void Show(string part) => Transform.Find(part)?.Object.SetActive(true);

    [Callable]
    public void Hide(string part) => Transform.Find(part)?.Object.SetActive(false);

    /// <summary>In the middle of the talk everybody takes his second place: somebody lies down, or two stand back to back.</summary>
    [Callable]
    public void Change()
    {
        for (int i = 0; i < _actors.Count && _actors.Count + i < marks.Count; i++)
        {
            _actors[i].Transform.Position = MarkOf(_actors.Count + i);
        }

        Place(_actors.Count);
    }

    internal void Prepare(List<StageActor> actors)
    {
        _actors.AddRange(actors);
        Place(0);
        if (actors.Find(actor => actor.Person == dressed) is not { } actor)
        {
            return;
        }

        foreach (string part in clothes)
        {
            World.Create(part, actor.Figure.Transform).Add<SkinnedRenderer>().Mesh = part;
        }
    }

    private void Place(int from)
    {
        for (int i = 0; i < _actors.Count; i++)
        {
            if (from + i < turned.Count)
            {
                _actors[i].Transform.Rotation = Maths.Turn(Maths.Yaw(Transform.Forward) - turned[from + i]);
            }

            if (from + i < does.Count && does[from + i].Length > 0 && _actors[i].Get<SimpleClipPlayer>() is { } body)
            {
                body.SetAnimationClip(new ClipTransition(Host.Animation.ClipOf(does[from + i]), 0f));
                body.Play();
            }
        }
    }
}
