/*
 * Tracks which visitors are inside which volumes and tells the listeners on a volume's object when
 * one enters or leaves. JudgeVolumes settles the trees, then searches the volume tree for each
 * visitor; VolumeSearch stamps known visits with the number of the pass and collects new ones.
 * Visits without the new stamp become exits. Exits are told before enters, both in a fixed order,
 * and listeners may change the visits while they are told.
 */
using System.Numerics;

namespace Corvane.Engine.Physics;

/// <summary>Who is in which volume, judged once in each physics step.</summary>
public sealed partial class PhysicsWorld
{
    private static readonly Comparison<Visit> s_visitOrder = CompareVisits;

    /// <summary>
    /// Sorted by Collider.ById and free of duplicates; the binary searches below depend on it.
    /// </summary>
    private readonly List<Collider> _visitors = [];
    private readonly List<Visit> _visits = [];
    private readonly List<Visit> _exits = [];
    private readonly List<Visit> _enters = [];
    /// <summary>
    /// Used as a stack by Tell, because a listener can set off another Tell before the first has
    /// ended.
    /// </summary>
    private readonly List<IVisited> _listeners = [];
    private int _judgement;

    private struct Visit
    {
        public Collider Volume;
        public Collider Visitor;
        /// <summary>
        /// The pass that last found the visitor inside.
        /// </summary>
        public int SeenAt;
    }

    internal void AddVisitor(Collider visitor)
    {
        int at = _visitors.BinarySearch(visitor, Collider.ById);
        if (at < 0)
        {
            _visitors.Insert(~at, visitor);
        }
    }

    internal void RemoveVisitor(Collider visitor)
    {
        int at = _visitors.BinarySearch(visitor, Collider.ById);
        if (at >= 0)
        {
            _visitors.RemoveAt(at);
        }
    }

    /// <summary>A volume that is switched off forgets its visitors without a word.</summary>
    internal void ForgetVisitors(Collider volume) => _visits.RemoveAll(visit => visit.Volume == volume);

    /// <summary>A visitor that is being destroyed leaves, while it can still be read.</summary>
    internal void LeaveVolumes(Collider visitor)
    {
        for (int i = 0; i < _visits.Count; i++)
        {
            if (_visits[i].Visitor == visitor)
            {
                Visit visit = _visits[i];
                // Removed before it is told, so a listener that gets here again does not report
                // the same leaving twice. Stepping back keeps the loop from skipping the visit
                // that moves into this slot.
                _visits.RemoveAt(i--);
                Tell(visit, false);
            }
        }
    }

    private void JudgeVolumes()
    {
        Settle();
        _judgement++;
        for (int i = 0; i < _visitors.Count; i++)
        {
            Collider visitor = _visitors[i];
            // A visitor outside the tree is not searched for, and the loop below leaves its visits
            // as they are, without an exit.
            if (visitor.Leaf >= 0)
            {
                var way = new Way(visitor.PlacedBounds);
                var search = new VolumeSearch { World = this, Visitor = visitor, Probe = Probe.Of(visitor.Solid), Root = visitor.Object.Root };
                _volumes.Visit(ref way, ref search);
            }
        }

        for (int i = 0; i < _visits.Count; i++)
        {
            if (_visits[i].SeenAt != _judgement && _visits[i].Visitor.Leaf >= 0)
            {
                _exits.Add(_visits[i]);
            }
        }

        // Sorted by Id, so that listeners hear of changes in an order that does not depend on the
        // shape of the tree.
        _exits.Sort(s_visitOrder);
        _enters.Sort(s_visitOrder);
        foreach (Visit exit in _exits)
        {
            // Looked up afresh, since an earlier listener may have removed this visit or shifted
            // the others.
            int at = Find(exit.Volume, exit.Visitor);
            if (at >= 0)
            {
                _visits.RemoveAt(at);
                Tell(exit, false);
            }
        }

        foreach (Visit enter in _enters)
        {
            if (!enter.Volume.IsDestroyed && !enter.Visitor.IsDestroyed)
            {
                // An earlier listener may have switched the volume off; the visit is then told but
                // not kept. Otherwise it is stored before it is told, so that LeaveVolumes finds
                // it if the listener destroys the visitor.
                if (enter.Volume.IsOn)
                {
                    _visits.Add(enter);
                }

                Tell(enter, true);
            }
        }

        _exits.Clear();
        _enters.Clear();
    }

    private int Find(Collider volume, Collider visitor)
    {
        for (int i = 0; i < _visits.Count; i++)
        {
            if (_visits[i].Volume == volume && _visits[i].Visitor == visitor)
            {
                return i;
            }
        }

        return -1;
    }

    private void Tell(Visit visit, bool entered)
    {
        // Each call works on its own range at the end of the list. If this one holds slots 0 and
        // 1, a nested call uses slot 2 onwards and removes it again, so the indices here stay
        // valid.
        int first = _listeners.Count;
        visit.Volume.Object.GetAll(_listeners);
        int end = _listeners.Count;
        for (int i = first; i < end; i++)
        {
            try
            {
                if (entered)
                {
                    _listeners[i].OnVisitorEntered(visit.Visitor);
                }
                else
                {
                    _listeners[i].OnVisitorLeft(visit.Visitor);
                }
            }
            catch (Exception failure)
            {
                // A listener that throws is logged, and the remaining ones are still told.
                _host.Log.Error($"[Physics] {_listeners[i].GetType().Name} on '{visit.Volume.Name}' failed with its visitor '{visit.Visitor.Name}': {failure}");
            }
        }

        _listeners.RemoveRange(first, end - first);
    }

    /// <summary>
    /// Sorts by the volume's object first, so that several volumes on one object stay together,
    /// then by volume and visitor.
    /// </summary>
    private static int CompareVisits(Visit a, Visit b)
    {
        int order = a.Volume.Object.Id.CompareTo(b.Volume.Object.Id);
        order = order != 0 ? order : a.Volume.Id.CompareTo(b.Volume.Id);
        return order != 0 ? order : a.Visitor.Id.CompareTo(b.Visitor.Id);
    }

    private struct VolumeSearch : IColliderVisitor, ISolidVisitor
    {
        public PhysicsWorld World;
        public Collider Visitor;
        public Probe Probe;
        public SceneObject Root;
        private bool _isInside;

        public void Visit(Collider volume, ref Way way)
        {
            // The volume chooses by the visitor's layer, and volumes under the visitor's own root
            // do not count.
            if (!volume.IsVolume || (volume.VisitorMask & (1 << Visitor.Object.Layer)) == 0 || volume.Object.Root == Root)
            {
                return;
            }

            // One search serves all volumes a visitor meets, so the answer for the previous one
            // must be cleared.
            _isInside = false;
            if (volume.PlacedMesh is { } mesh)
            {
                mesh.Visit(ref way, ref this);
            }
            else
            {
                Visit(volume.Solid, 0, ref way);
            }

            if (!_isInside)
            {
                return;
            }

            int at = World.Find(volume, Visitor);
            var visit = new Visit { Volume = volume, Visitor = Visitor, SeenAt = World._judgement };
            if (at >= 0)
            {
                // Visit is a struct, so the whole entry is replaced to renew its stamp. The index
                // is still good, as no listener runs during the search.
                World._visits[at] = visit;
            }
            else
            {
                World._enters.Add(visit);
            }
        }

        /// <summary>
        /// One overlapping piece is enough, and a gap of exactly zero counts as inside.
        /// </summary>
        public void Visit(in Solid solid, int index, ref Way way) =>
            _isInside |= Probe.Gap(solid.SeenFrom(Probe.Center), Vector3.Zero, out _, out _) <= 0f;
    }
}
