using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Talk.Staging;

/// <summary>A place that is built for one talk and goes with it, like the inside of a bus. Its front is open: all pictures are taken from there.</summary>
public sealed class StageSet : Component
{
    /// <summary>Where each stands, from left to right as the cameras see it: metres to the right, up, and towards them.</summary>
    public List<Vector3> marks = [];

    /// <summary>How far around nobody else is seen meanwhile.</summary>
    public float emptyWithin;

    /// <summary>Who changes his clothes here, and what he wears otherwise, part by part.</summary>
    public string dressed = "";
    public List<string> clothes = [];

    internal Vector3 MarkOf(int index) =>
        Transform.Position + Vector3.Cross(Vector3.UnitY, -Transform.Forward) * marks[index].X + Vector3.UnitY * marks[index].Y + Transform.Forward * marks[index].Z;

    internal void Prepare(List<StageActor> actors)
    {
        if (actors.Find(actor => actor.Person == dressed) is not { } actor)
        {
            return;
        }

        foreach (string part in clothes)
        {
            World.Create(part, actor.Figure.Transform).Add<SkinnedRenderer>().Mesh = part;
        }
    }
}
