using System.Globalization;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core.Audio;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Quests.Walking;

/// <summary>
/// What is talked about while the player walks on from here: when=200m after so many metres, other moments one after the other on
/// the way, or only the one that the quest names; when=over40km and when=under10km to whoever rides so. Nobody says it twice. Behind a finished quest it is the way home.
/// </summary>
public sealed class OnTheWay : StepPart
{
    /// <summary>How near he has to come before the way begins, how long it is from one moment to the next, and what is no step.</summary>
    private const float Begins = 22f, First = 6f, Between = 45f, Leap = 8f, Earshot = 25f;

    private const string Over = "over", Under = "under", Unit = "km";
    private const float KilometresAnHour = 3.6f, Rolls = 0.5f;
    private const double BetweenRemarks = 9.0, SecondsBetweenLooks = 0.5;

    /// <summary>Whether metres on a motorcycle don't count.</summary>
    public bool onlyOnFoot;

    [Inject] private MotorcycleManager _ride = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private SaidLately _said = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private ICombatModeService _fights = null!;

    private readonly List<(string Moment, bool IsOver, float Speed)> _speeds = [];
    private readonly List<PersonFigure> _people = [];
    private List<string> _moments = [];
    private Vector3 _was;
    private double _quietUntil, _looksAt;
    private float _metres;
    private int _next;
    private bool _hasBegun;

    public override void Bind(QuestStep step)
    {
        base.Bind(step);
        _moments = step.Moment.Length > 0 ? [step.Moment] : [.. (Host.Services.Resolve<Talks>()?.Find(Calls)?.Rows ?? []).Select(static row => row.When).Distinct()];
        (_metres, _next, _hasBegun) = (0f, 0, false);
        _speeds.Clear();
        _moments.RemoveAll(moment =>
        {
            bool isOver = moment.StartsWith(Over, StringComparison.Ordinal), isSpeed = moment.EndsWith(Unit, StringComparison.Ordinal);
            if (isSpeed)
            {
                _speeds.Add((moment, isOver, float.Parse(moment[(isOver ? Over : Under).Length..^Unit.Length], CultureInfo.InvariantCulture) / KilometresAnHour));
            }

            return isSpeed;
        });
    }

    protected override void OnStart() => Step.BelongToTown(Object);

    protected override void OnFrame()
    {
        base.OnFrame();
        if ((_next >= _moments.Count && _speeds.Count == 0) || Player is not { } player)
        {
            return;
        }

        Vector3 place = player.Transform.Position;
        float walked = _hasBegun ? Maths.Level(place - _was).Length() : 0f;
        _hasBegun |= IsPlayerWithin(Begins);
        _was = place;
        _metres += walked < Leap && !(onlyOnFoot && _ride.IsMounted) ? walked : 0f;
        if (!_hasBegun || _notices.Running != null || _fights.IsCombatModeEnabled)
        {
            return;
        }

        if (_next < _moments.Count && _metres >= MetresTo(_next) && Time.Now >= _looksAt)
        {
            _looksAt = Time.Now + SecondsBetweenLooks;
            if (IsSpeakerHere(_moments[_next]))
            {
                Tell(_moments[_next++]);
            }
        }

        RemarkOnSpeed();
    }

    /// <summary>One remark at a time: whoever goes on like that hears the next one.</summary>
    private void RemarkOnSpeed()
    {
        if (!_ride.IsMounted || Time.Now < _quietUntil)
        {
            return;
        }

        float speed = MathF.Abs(_ride.Speed);
        for (int i = 0; i < _speeds.Count; i++)
        {
            (string moment, bool isOver, float limit) = _speeds[i];
            if (isOver ? speed > limit : speed > Rolls && speed < limit)
            {
                _speeds.RemoveAt(i);
                Tell(moment);
                _quietUntil = Time.Now + BetweenRemarks;
                return;
            }
        }
    }

    /// <summary>Whoever stands somewhere for this step speaks when the player has come to him, and not across the town.</summary>
    private bool IsSpeakerHere(string moment)
    {
        foreach (TalkRow line in _talks.LinesOf(Calls, moment))
        {
            if (Step.Quest?.additionalSpawns.Exists(spawn => spawn.person == line.Who && spawn.tiedToObjectiveId == Step.Spawn.tiedToObjectiveId) == true && !IsNear(_talks.BodyOf(line.Who)))
            {
                return false;
            }
        }

        return true;
    }

    private bool IsNear(string body)
    {
        _people.Clear();
        World.FindAll(_people);
        return Player is { } player && _people.Exists(one => one.Person == body && Maths.Level(one.Transform.Position - player.Transform.Position).Length() < Earshot);
    }

    /// <summary>After a quest friends go their ways: nobody talks to the player who isn't there any more.</summary>
    private bool IsHeard(string who)
    {
        return Player == null || Host.Assets.Get<PhoneContactsSO>("PhoneContacts")?.socialContacts.Exists(friend => friend.npcId == who) != true || IsNear(who);
    }

    private float MetresTo(int moment) =>
        _moments.Count > 1 && _moments[moment] is [.. var number, 'm'] && float.TryParse(number, CultureInfo.InvariantCulture, out float metres) ? metres : First + Between * moment;

    private void Tell(string moment)
    {
        if (Step.Quest is { status: QuestStatus.Completed } && _talks.LinesOf(Calls, moment).Any(line => !IsHeard(line.Who)))
        {
            return;
        }

        foreach (TalkRow line in _talks.Holds(moment) && _talks.MayPlay(Calls) ? _talks.LinesOf(Calls, moment) : [])
        {
            if (line.Kind == TalkRowKind.Say && _said.TimesOf(line) == 0)
            {
                _talks.Say(line);
            }
        }
    }
}
