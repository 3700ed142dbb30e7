using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core.Audio;
using Corvane.Game.Interaction;
using Corvane.Game.Quests.World;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Quests.Washing;

/// <summary>
/// A pump, a bucket and a tub somewhere else that wants to be full. The interact key pumps; a full bucket goes into the hand,
/// and is poured where it is wanted. Whoever has run comes again. Calls: when=full, half, little and damp for what arrives, when=spill
/// for what doesn't, and when=enough.
/// </summary>
public sealed class WaterPump : StepPart
{
    private const float ForStroke = 0.34f, StrokeLasts = 0.5f, PoursWithin = 1.9f, GoesThere = 7f, TooFar = 60f;

    /// <summary>How far beside the pump he stands, and what he needn't walk for, in metres.</summary>
    private const float Beside = 0.62f, Close = 0.7f;

    /// <summary>What is in the tub is remembered in so many parts.</summary>
    private const int Parts = 10;

    /// <summary>So much of a bucket is worth a word of praise, or none.</summary>
    private const float Full = 0.85f, Half = 0.5f, Little = 0.2f;

    /// <summary>How many buckets the tub takes; the last bit doesn't matter.</summary>
    public float needed = 2.4f;

    /// <summary>Where the tub stands, as the town's plan names it, and from there.</summary>
    public string tubNear = "";
    public Vector3 tubAt;

    [MustBeSet] public SceneObject? tub;
    [MustBeSet] public Transform? tubWater;
    public Transform? spout;

    /// <summary>What his arms do at every stroke.</summary>
    public ClipTransition? pumps;

    /// <summary>How high the water stands in a full tub.</summary>
    public float tubDepth = 0.3f;

    [Inject] private QuestPlaces _places = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private Sight _sight = null!;
    [Inject] private PlacesInReach _placesInReach = null!;

    private FullBucket? _bucket;
    private bool _hasRemarked;

    /// <summary>What has been poured, in buckets.</summary>
    public float Poured { get; private set; }

    public FullBucket? Bucket => _bucket.IsAlive() ? _bucket : null;

    public override Transform? Target => Bucket is { IsCarried: true } ? tub!.Transform : Transform;

    /// <summary>Nobody chats with a full bucket in his hand.</summary>
    public override bool HasHisHands => Bucket is { IsCarried: true };

    public override bool IsUnderWay => HasHisHands;

    public override bool MayLeave => Bucket == null && !_sight.Sees(Transform.Position) && !_sight.Sees(tub!.Transform.Position);

    internal override bool IsOffered => Bucket is not { IsCarried: true };

    internal override bool HasKey => Poured < needed;

    internal override bool OnKey()
    {
        if (Player is not { } player)
        {
            return false;
        }

        // Nobody pumps from two metres away: he goes to the side that is nearer.
        float side = Transform.PointToLocal(player.Transform.Position).X < 0f ? -Beside : Beside;
        Vector3 place = Transform.PointToWorld(new Vector3(side, 0f, 0f));
        if (Maths.Level(place - player.Transform.Position).Length() < Close || player.MoveToPosition(place, Pump) == null)
        {
            Pump();
        }

        return true;
    }

    private void Pump()
    {
        if (Player is not { Animator.Playback: { } body } player || !HasKey || Bucket is { IsCarried: true })
        {
            return;
        }

        player.Transform.Rotation = Maths.Look(Maths.Level(Transform.Position - player.Transform.Position));
        if (Bucket == null)
        {
            SceneObject pail = World.Create("Bucket", scene: Object.Scene);
            pail.Transform.Position = (spout ?? Transform).Position;
            _bucket = pail.Add<FullBucket>();
        }

        _audio.PlaySFXAtPosition("PumpStroke", Transform.Position);
        Host.Effects.Play("Pour", (spout ?? Transform).Position + Vector3.UnitY * 0.55f, -Vector3.UnitY);
        Gesture(body, pumps, StrokeLasts);
        _bucket!.Level = MathF.Min(1f, _bucket.Level + ForStroke);

        // One stroke fills no bucket: the sign asks for the next.
        Thing.Offer(_bucket.Level < 1f ? "WORK_PUMP_ON" : "WORK_PUMP");
        if (_bucket.Level >= 1f)
        {
            _bucket.TakeUp(body);
            World.Find<LessonsUI>()?.Insist(Poured > 0f ? "" : "slow");
            _hasRemarked = false;
        }
    }

    private protected override void OnRestored(int done)
    {
        Poured = needed * Math.Min(done, Parts - 1) / Parts;
        ShowTub();
    }

    protected override void OnStart()
    {
        if (_places.Find(tubNear, tubAt) is { } spot)
        {
            tub!.Transform.Position = Host.Navigation.Nearest(spot.Position, 3f, out Vector3 ground) ? ground : spot.Position;
        }

        ShowTub();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (Bucket is not { IsCarried: true } bucket || Player is not { } player)
        {
            return;
        }

        float away = Maths.Level(player.Transform.Position - tub!.Transform.Position).Length();
        if (_fights.IsCombatModeEnabled || away > TooFar)
        {
            // Nobody fights with a bucket, or takes it home.
            Drop();
        }
        else if (away < PoursWithin)
        {
            Pour(bucket);
        }
        else if (bucket.Level < Half && !_hasRemarked)
        {
            _hasRemarked = true;
            Say("spill");
        }
    }

    protected override void OnEnable()
    {
        base.OnEnable();
        _placesInReach.TakesThere = GoToTub;
    }

    protected override void OnDisable()
    {
        _placesInReach.TakesThere = _placesInReach.TakesThere == GoToTub ? null : _placesInReach.TakesThere;
        Drop();
        base.OnDisable();
    }

    /// <summary>Whoever presses the key a few metres before the tub means that.</summary>
    private bool GoToTub()
    {
        if (Bucket is not { IsCarried: true } || Player is not { } player)
        {
            return false;
        }

        Vector3 way = Maths.Level(player.Transform.Position - tub!.Transform.Position);
        if (way.Length() >= GoesThere)
        {
            return false;
        }

        player.MoveToPosition(tub.Transform.Position + Maths.Normalize(way) * (PoursWithin * 0.8f), null);
        return true;
    }

    private void Pour(FullBucket bucket)
    {
        float level = bucket.Level;
        Drop();
        Poured += level;
        ShowTub();
        _audio.PlaySFXAtPosition("Splash", tub!.Transform.Position);
        Host.Effects.Play("Slosh", tub.Transform.Position + Vector3.UnitY * 0.4f, Vector3.UnitY);
        if (Poured >= needed)
        {
            Say("enough");
            Thing.GoOn();
            return;
        }

        Step.Count((int)(Poured / needed * Parts) - (Step.Progress?.current ?? 0));
        Say(level >= Full ? "full" : level >= Half ? "half" : level >= Little ? "little" : "damp");
    }

    private void Drop()
    {
        if (Bucket is { } bucket)
        {
            World.Find<LessonsUI>()?.Insist("");
            bucket.Object.Destroy();
        }

        _bucket = null;
    }

    private void ShowTub()
    {
        tubWater!.Object.SetActive(Poured > 0f);
        tubWater.LocalPosition = Vector3.UnitY * (tubDepth * Maths.Clamp01(Poured / needed) + 0.04f);
    }
}
