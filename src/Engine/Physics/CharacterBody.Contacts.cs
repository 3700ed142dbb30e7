/*
 * Frees a character from what it overlaps, collects what it touches and tells listeners. During a
 * move, contacts are added to the list in Host.Physics from _firstContact on; TellContacts reports
 * them at the end and cuts the list back. Places such as _at and a touch's point are relative to
 * _origin, the capsule's centre when Look last ran, and Near holds what that Look gathered.
 */
using System.Numerics;
using System.Runtime.InteropServices;

namespace Corvane.Engine.Physics;

public sealed partial class CharacterBody
{
    private const int MostPushes = 6;

    /// <summary>Gets out of scenery at once, the shortest way, and out of other characters gently.</summary>
    private void PartFromOverlaps(Vector3 direction, float time)
    {
        for (int push = 0; push < MostPushes; push++)
        {
            Touch deepest = Deepest(false, out float depth);
            if (!deepest.IsReal)
            {
                break;
            }

            AddOverlap(deepest, direction);
            // Out of walkable ground it goes straight up, so that it doesn't creep downhill: 0.1
            // deep with a normal height of 0.8 lifts it by 0.125.
            _at += deepest.Normal.Y >= WalkableNormal ? new Vector3(0f, depth / deepest.Normal.Y, 0f) : deepest.Normal * depth;
        }

        Touch other = Deepest(true, out float overlap);
        if (!other.IsReal)
        {
            return;
        }

        // Several moves in one frame share one allowance, so calling Move more often doesn't part
        // them faster.
        if (_partingFrame != Time.FrameNumber)
        {
            _partingFrame = Time.FrameNumber;
            _partingLeft = PartingSpeed * time;
        }

        AddOverlap(other, direction);
        Vector3 away = Maths.Normalize(Maths.Level(other.Normal));
        // One straight above the other has no sideways normal, so a fixed side must do.
        away = away == Vector3.Zero ? Vector3.UnitX : away;
        float way = MathF.Min(overlap, _partingLeft);
        _partingLeft -= way;
        Touch wall = Sweep(_at, away, way);
        float gone = MathF.Min(way, wall.Distance);
        _at += away * gone;
        if (gone < way && direction != Vector3.Zero)
        {
            // With a wall behind it, it gets out past the other one, to where it wants to go.
            Touch end = Sweep(_at, direction, way - gone, onlyScenery: true);
            _at += direction * MathF.Min(way - gone, end.Distance);
        }
    }

    private Touch Deepest(bool characters, out float depth)
    {
        Touch deepest = Touch.None;
        // Also the least depth that counts; each find raises it, so StaysOff can skip what isn't
        // deeper.
        depth = Skin * 0.1f;
        Probe probe = Capsule;
        Box room = RoomOf(_at, Vector3.Zero);
        for (int i = 0; i < Near.Count; i++)
        {
            ref readonly Surroundings.Near near = ref Near[i];
            if (near.Collider is CharacterBody != characters || !near.Bounds.Overlaps(room) || probe.StaysOff(near.Solid, _at, Vector3.Zero, -depth))
            {
                continue;
            }

            float gap = probe.Gap(near.Solid.SeenFrom(_at), Vector3.Zero, out Vector3 point, out Vector3 normal);
            if (-gap > depth)
            {
                depth = -gap;
                deepest = new Touch(i, 0f, point + _at, normal);
            }
        }

        return deepest;
    }

    private void AddOverlap(Touch touch, Vector3 direction)
    {
        bool isBelow = touch.Normal.Y >= WalkableNormal;
        AddContact(touch, isBelow ? -Vector3.UnitY : direction != Vector3.Zero ? direction : -Maths.Normalize(Maths.Level(touch.Normal)));
    }

    /// <summary>Keeps one contact for each collider and part of the move: the most head-on one.</summary>
    private void AddContact(Touch touch, Vector3 direction)
    {
        List<CharacterContact> contacts = Host.Physics.Contacts;
        var contact = new CharacterContact(this, Near[touch.Index].Collider, _origin + touch.Point, touch.Normal, direction);
        for (int i = _firstContact; i < contacts.Count; i++)
        {
            // Up, level and down lie 1 apart in Y, so this tells the parts of a move from each
            // other.
            if (contacts[i].Collider == contact.Collider && MathF.Abs(contacts[i].Direction.Y - direction.Y) < 0.5f)
            {
                // More negative is more head-on: -0.9 replaces -0.5.
                if (Vector3.Dot(contact.Normal, direction) < Vector3.Dot(contacts[i].Normal, contacts[i].Direction))
                {
                    contacts[i] = contact;
                }

                return;
            }
        }

        contacts.Add(contact);
    }

    private void TellContacts()
    {
        List<CharacterContact> contacts = Host.Physics.Contacts;
        // Kept here because a listener may move this character again, which overwrites
        // _firstContact. The contacts of such a move lie from end on and are cut off by that move
        // itself.
        int first = _firstContact;
        int end = contacts.Count;
        for (int i = first; i < end && Touched != null && IsOn; i++)
        {
            CharacterContact contact = contacts[i];
            if (contact.Collider.IsDestroyed)
            {
                continue;
            }

            try
            {
                Touched(contact);
            }
            catch (Exception failure)
            {
                Log.Error($"[Physics] A listener to what '{Name}' touches failed: {failure}");
            }
        }

        CollectionsMarshal.SetCount(contacts, first);
    }

    private void JudgeGround()
    {
        _mustJudgeGround = false;
        // Look resets _at and _origin, so this must not run in the middle of a move.
        Look(Transform.Position, Vector3.Zero);
        Touch ground = FindGround(_at + new Vector3(0f, Skin, 0f), Skin + GroundReach, out _);
        _isGrounded = ground.IsReal;
    }
}
