using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Interaction;
using Corvane.Game.Places;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Town;

/// <summary>
/// The bell in the school yard. The caretaker pulls its rope in vain until somebody has found its tongue; since then it
/// rings at every change of the day, for the whole town.
/// </summary>
public sealed class SchoolBell : Component
{
    /// <summary>So near it is heard however far away one is, and so far lie only rooms.</summary>
    private const float Heard = 22f, Town = 600f;

    /// <summary>While he stands at the rope; and how near somebody must be for him to care.</summary>
    private const float SecondsBetweenPulls = 11f, Watched = 60f;

    /// <summary>He leaves the rope to whoever stands so near.</summary>
    private const float AtRope = 4f;

    /// <summary>So wide is the ground from which somebody looks up into it.</summary>
    private const float Around = 4f;
    private const double SecondsBetweenLooks = 0.5;

    /// <summary>The quest that finds the tongue and the step that hangs it up, and the step after it in which the caretaker can't stop.</summary>
    public string questId = "";
    public string objectiveId = "";
    public string proudQuestId = "";
    public string proudObjectiveId = "";

    /// <summary>Where it hangs.</summary>
    public string near = "";
    public Vector3 at;
    public float yaw;
    public AssetKey<Template> template;
    public string tongue = "clapper";
    public string sound = "SchoolBell";

    [Inject] private TimeManager _time = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private QuestPlaces _places = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private AudioManager _audio = null!;

    private HangingBell? _bell;
    private SightInteractable? _sight;
    private double _looked, _pulls;

    protected override void OnWake() => _time.OnTimeOfDayChanged += Ring;

    protected override void OnDestroy() => _time.OnTimeOfDayChanged -= Ring;

    protected override void OnFrame()
    {
        if (Time.Now - _looked < SecondsBetweenLooks)
        {
            return;
        }

        _looked = Time.Now;
        if (!_bell.IsAlive())
        {
            Hang();
            return;
        }

        if (HasTongue && !_bell.HasTongue)
        {
            _bell.Hang(tongue);
        }

        if (_sight.IsAlive())
        {
            // The caretaker and a quest have the rope to themselves.
            _sight.what = HasTongue ? "bell" : "bell_mute";
            _sight.Enabled = !IsCaretakerThere;
        }

        if (Time.Now >= _pulls && IsCaretakerThere && _players.PlayerTransform is { } player && Vector3.Distance(player.Position, _bell.Transform.Position) is > AtRope and < Watched)
        {
            _pulls = Time.Now + SecondsBetweenPulls;
            Pull(player);
        }
    }

    private bool HasTongue => _quests.IsQuestCompleted(questId) || _quests.GetQuest(questId)?.GetObjective(objectiveId) is { isCompleted: true };

    private bool IsCaretakerThere => _quests.IsQuestActive(questId)
        || (_quests.IsQuestActive(proudQuestId) && _quests.GetQuest(proudQuestId)?.GetObjective(proudObjectiveId) is { isCompleted: false });

    /// <summary>The yard comes and goes with the player.</summary>
    private void Hang()
    {
        if (_places.Find(near, at, yaw) is { } place && World.GetScene(place.Scene) is { } yard && Host.Assets.Get(template) is { } model)
        {
            Vector3 ground = Host.Navigation.Nearest(place.Position, 2f, out Vector3 found) ? place.Position with { Y = found.Y } : place.Position;
            _bell = World.Copy(model, World.Create("Bell", scene: yard).Transform, ground, Maths.Turn(place.Yaw)).GetBelow<HangingBell>();
            _sight = Interactable.Place<SightInteractable>(yard, "Sight", ground - _bell!.Transform.Forward * SightInteractable.ToSight, place.Yaw, static sight => (sight.what, sight.objName) = ("bell_mute", "SIGHT_LOOK"), Around);
        }
    }

    private void Ring(TimeOfDay period)
    {
        if (HasTongue && _players.PlayerTransform is { } player)
        {
            Pull(player);
        }
    }

    private void Pull(Transform player)
    {
        if (_bell.IsAlive())
        {
            _bell.Pull();
        }

        if (!HasTongue || _places.Find(near, at, yaw) is not { } school)
        {
            return;
        }

        Vector3 way = school.Position - player.Position;
        if (way.Length() < Town)
        {
            _audio.PlaySFXAtPosition(sound, player.Position + Maths.Normalize(way) * MathF.Min(Heard, way.Length()));
        }
    }
}
