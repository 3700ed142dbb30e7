using System.Numerics;

namespace Corvane.ContentBuilder.People;

/// <summary>One large lock on the hair below it: from its root over its fullest place to a point.</summary>
internal readonly record struct Lock(Vector3 Root, Vector3 Middle, Vector3 Tip, float AtRoot, float AtMiddle)
{
    /// <summary>What is finer than the mesh would end in a ragged cut.</summary>
    private const float Point = 3.2f;

    public float Distance(Vector3 q)
    {
        float reach = MathF.Max(Vector3.Distance(Root, Middle), Vector3.Distance(Middle, Tip)) + AtRoot;
        float away = Vector3.Distance(q, Middle);
        return away > reach + 12f ? away - reach
            : Solid.Join(Solid.Bar(q, Root, Middle, AtRoot, AtMiddle), Solid.Bar(q, Middle, Tip, AtMiddle, Point), 5f);
    }
}
