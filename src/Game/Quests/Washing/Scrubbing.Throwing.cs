using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Washing;

/// <content>What is rinsed off instead: whole buckets fly at the wall, and at whoever stands too near.</content>
public sealed partial class Scrubbing
{
    /// <summary>How far he stands then, when the water leaves the bucket and reaches the wall, and when the next one is full.</summary>
    private const float ThrowingDistance = 2.7f, Leaves = 0.38f, Arrives = 0.3f, Refills = 0.75f;

    /// <summary>Whoever stands so near to where it lands, below that height, gets his share.</summary>
    private const float WetWithin = 0.75f, Tallest = 2.1f;

    /// <summary>How far a bucketful reaches on the wall. With 0 he scrubs.</summary>
    public float splash;
    public ClipTransition? toss;

    /// <summary>What shows where it would land, one metre across.</summary>
    public string mark = "";

    /// <summary>What has been said about being wet.</summary>
    private readonly List<string> _wet = [];
    private FullBucket? _pail;
    private Transform? _mark;
    private double _throwsAt;

    public bool Throws => splash > 0f;

    /// <summary>Whether the bucket is full again.</summary>
    public bool CanThrow => _pail.IsAlive() && Time.Now >= _throwsAt;

    private void TakeBucket(ClipPlayer body)
    {
        _pail = World.Create("Bucket", scene: Object.Scene).Add<FullBucket>();
        _pail.Level = 1f;
        _pail.TakeUp(body);
        SceneObject sign = World.Create("Mark", coat!.Transform);
        sign.Add<MeshRenderer>().Meshes = [mark];
        sign.Transform.LocalScale = new Vector3(splash * 2f, splash * 2f, 1f);
        _mark = sign.Transform;
    }

    private void PutBucketDown()
    {
        if (_pail.IsAlive())
        {
            _pail.Object.Destroy();
        }

        if (_mark.IsAlive())
        {
            _mark.Object.Destroy();
        }

        (_pail, _mark) = (null, null);
    }

    private void Aim(PlayerManager player)
    {
        _at = _goal;
        _mark!.LocalPosition = Coat.ToWall(_at) + Vector3.UnitZ * 0.03f;
        _mark.Object.SetActive(CanThrow);
        bool wants = player.Input.fire || player.Input.jump;
        player.Input.fire = player.Input.jump = false;
        if (wants && CanThrow && player.Animator?.Playback is { } body)
        {
            _throwsAt = Time.Now + Leaves + Arrives + Refills;
            Run(Throw(body, _at));
        }
    }

    private IEnumerator Throw(ClipPlayer body, Vector2 at)
    {
        if (toss is { Clip: { } clip })
        {
            body.Layers[ClipPlayer.StoryLayer].Parts = BodyParts.UpperBody;
            body.Play(clip, 0.08f, ClipPlayer.StoryLayer, true);
        }

        yield return Wait.Seconds(Leaves);
        if (!_pail.IsAlive())
        {
            yield break;
        }

        Vector3 from = _pail.Transform.Position + Vector3.UnitY * 0.3f, place = OnWall(at, 0.1f);
        _pail.Level = 0f;
        Host.Effects.Play("Gush", from, Maths.Normalize(place - from));
        _audio.PlaySFXAtPosition("Woosh", from);
        yield return Wait.Seconds(Arrives);
        Host.Effects.Play("Drench", place, coat!.Transform.Forward);
        _audio.PlaySFXAtPosition("Splash", place);
        coat.Rub(at, at + Vector2.UnitY * 0.01f, splash, 1000f);
        WetFriends(at);
        yield return Wait.Seconds(Refills * 0.5f);
        body.Layers[ClipPlayer.StoryLayer].FadeTo(0f, 0.25f);
        if (_pail.IsAlive())
        {
            _pail.Level = 1f;
            _audio.PlaySFXAtPosition("Splash", _pail.Transform.Position);
        }
    }

    private void WetFriends(Vector2 at)
    {
        _people.Clear();
        World.FindAll(_people);
        foreach (QuestPerson person in _people)
        {
            Vector3 place = coat!.Transform.PointToLocal(person.Transform.Position);
            if (at.Y < Tallest && MathF.Abs(-place.X - at.X) < WetWithin && place.Z is > 0f and < ThrowingDistance)
            {
                Host.Effects.Play("Drench", person.Transform.Position + Vector3.UnitY * 1.3f, coat.Transform.Forward);
                string moment = "wet_" + person.Who;
                if (_wet.Count(moment.Equals) < _talks.LinesOf(Calls, moment).Count())
                {
                    // Each line once; after that he only drips.
                    _wet.Add(moment);
                    Say(moment);
                }
            }
        }
    }
}
