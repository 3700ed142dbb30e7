/*
 * Keeps the list of ragdolls, steps them in each physics step and collects what one of them can
 * collide with. Gather fills the shared Surroundings with colliders from the tree and with the
 * other ragdolls nearby; each call replaces the result of the one before.
 */
using System.Numerics;

namespace Corvane.Engine.Physics;

public sealed partial class PhysicsWorld
{
    private readonly List<Ragdoll> _ragdolls = [];

    internal void Add(Ragdoll ragdoll)
    {
        if (!_ragdolls.Contains(ragdoll))
        {
            _ragdolls.Add(ragdoll);
        }
    }

    internal void Remove(Ragdoll ragdoll)
    {
        _ragdolls.Remove(ragdoll);
        // The ragdoll has left the list by now, so this wakes only others whose bounds overlap its
        // own.
        WakeRagdolls(ragdoll.Bounds);
    }

    /// <summary>Whoever lies on something that goes away falls on.</summary>
    private void WakeRagdolls(Box room)
    {
        for (int i = 0; i < _ragdolls.Count; i++)
        {
            if (_ragdolls[i].IsAsleep && _ragdolls[i].Bounds.Overlaps(room))
            {
                _ragdolls[i].Wake();
            }
        }
    }

    private void StepRagdolls()
    {
        for (int i = 0; i < _ragdolls.Count; i++)
        {
            _ragdolls[i].Step(_host.Time.FixedStepTime);
        }
    }

    /// <summary>Finds what a falling body can meet in a room. People are no obstacles for it.</summary>
    internal void Gather(Ragdoll ragdoll, Box room, Vector3 origin)
    {
        Settle();
        Surroundings.Clear();
        var way = new Way(room);
        var search = new Gathering { Root = ragdoll.Object.Root, Origin = origin, Mask = ragdoll.GroundMask, Into = Surroundings };
        _tree.Visit(ref way, ref search);
        for (int i = 0; i < _ragdolls.Count; i++)
        {
            // A ragdoll must not meet itself, or its own parts would count as obstacles.
            if (_ragdolls[i] != ragdoll && _ragdolls[i].Bounds.Overlaps(room))
            {
                _ragdolls[i].AddTo(Surroundings, origin);
            }
        }
    }
}
