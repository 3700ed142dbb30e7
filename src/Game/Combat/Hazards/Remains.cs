using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Game.Combat.Hazards;

/// <summary>What somebody leaves on the ground in every fight. It ends by switching itself off, and serves again the next time.</summary>
internal sealed class Remains(Component owner)
{
    /// <summary>By then everything of this kind has ended by itself.</summary>
    private const float LongestLife = 20f;

    private readonly List<(Template Kind, SceneObject Thing)> _left = [];

    public SceneObject Leave(Template kind, Vector3 place)
    {
        for (int i = _left.Count - 1; i >= 0; i--)
        {
            SceneObject old = _left[i].Thing;
            if (old.IsDestroyed)
            {
                _left.RemoveAt(i);
            }
            else if (_left[i].Kind == kind && !old.IsActive)
            {
                old.Transform.Place(place, Quaternion.Identity);
                old.SetActive(true);
                return old;
            }
        }

        SceneObject made = owner.World.Copy(kind, null, place, Quaternion.Identity);
        _left.Add((kind, made));
        return made;
    }

    /// <summary>Nobody will need them again; what still lies there ends first.</summary>
    public void Clear()
    {
        foreach ((_, SceneObject thing) in _left)
        {
            if (thing is { IsDestroyed: false, IsActive: true })
            {
                thing.DestroyAfter(LongestLife);
            }
            else
            {
                thing.Destroy();
            }
        }

        _left.Clear();
    }
}
