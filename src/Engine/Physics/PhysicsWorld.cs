namespace Corvane.Engine.Physics;

/// <summary>Everything solid in all loaded scenes, and the questions one can ask about it.</summary>
public sealed partial class PhysicsWorld : IDisposable
{
    private readonly Host _host;
    private readonly BoxTree _tree = new();

    /// <summary>The volumes once more: who is in them is asked for everybody in each step, and there are few among all that is solid.</summary>
    private readonly BoxTree _volumes = new();
    private readonly List<Collider> _moved = [];

    internal PhysicsWorld(Host host)
    {
        _host = host;
        _bodyWorld.BroadPhaseFilter = this;
        host.World.ComponentRemoved += component => (component as Collider)?.EndIgnoring();
        host.On(FrameStep.Fixed, Step);
        host.On(FrameStep.Navigation, ShowBodies);
    }

    /// <summary>The layers whose colliders stop walkers, one bit each.</summary>
    public int WalkerMask { get; set; } = -1;

    public void Dispose() => _bodyWorld.Dispose();

    private void Step()
    {
        StepBodies();
        StepRagdolls();
        JudgeVolumes();
    }

    internal void MarkMoved(Collider collider) => _moved.Add(collider);

    /// <summary>Brings every collider that moved to where its object stands.</summary>
    internal void Settle()
    {
        for (int i = 0; i < _moved.Count; i++)
        {
            Collider collider = _moved[i];
            collider.IsMoved = false;
            if (!collider.IsOn)
            {
                continue;
            }

            Disturb(collider);
            bool isSound = collider.Settle();
            Disturb(collider);
            if (!isSound)
            {
                Remove(collider);
            }
            else if (collider.Leaf < 0)
            {
                collider.Leaf = _tree.Add(collider, collider.PlacedBounds);
            }
            else
            {
                _tree.Move(collider.Leaf, collider.PlacedBounds);
            }

            if (isSound)
            {
                SettleVolume(collider);
            }
        }

        _moved.Clear();
    }

    private void SettleVolume(Collider collider)
    {
        if (!collider.IsVolume)
        {
            RemoveVolume(collider);
        }
        else if (collider.VolumeLeaf < 0)
        {
            collider.VolumeLeaf = _volumes.Add(collider, collider.PlacedBounds);
        }
        else
        {
            _volumes.Move(collider.VolumeLeaf, collider.PlacedBounds);
        }
    }

    private void RemoveVolume(Collider collider)
    {
        if (collider.VolumeLeaf >= 0)
        {
            _volumes.Remove(collider.VolumeLeaf);
            collider.VolumeLeaf = -1;
        }
    }

    internal void Remove(Collider collider)
    {
        RemoveVolume(collider);
        if (collider.Leaf >= 0)
        {
            Disturb(collider);
            _tree.Remove(collider.Leaf);
            collider.Leaf = -1;
        }
    }
}
