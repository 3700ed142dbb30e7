using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters;
using Corvane.Game.Player;
using Corvane.Game.Talk.Files;
using Corvane.Game.Things.Clothes;
using Corvane.Game.Town;
using Corvane.Game.Town.Crowd;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Talk.Voices;

/// <summary>Lets the town speak while the player walks and fights: passers-by, vendors, onlookers, gangs. One at a time, nothing twice within ten minutes, and what nobody needs to know not within three days.</summary>
public sealed partial class TownVoices : Component
{
    private const double BetweenLooks = 0.25, BetweenTwo = 6.0, Again = 600.0;
    private const float BeforeWheel = 2.5f;

    /// <summary>Who of the streets can speak as whom.</summary>
    public List<Speaker> speakers = [];

    [Inject] private TownLamps _lamps = null!;
    [Inject] private Weather _weather = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private FightNews _fightNews = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private TownScenes _town = null!;
    [Inject] private MotorcycleManager _ride = null!;
    [Inject] private SkinManager _wardrobe = null!;

    [Inject] private SaidLately _said = null!;

    private readonly Dictionary<TalkRow, double> _saidAt = [];
    private double _nextAt, _lookAt;

    /// <summary>Whether nobody would listen just now.</summary>
    private bool IsBusy => _game.IsLoading || _notices.Running != null;

    /// <summary>Some of the town's people for whom the talks have a word.</summary>
    public sealed class Speaker
    {
        public string who = "";
        public List<string> people = [];
    }

    protected override void OnWake()
    {
        _talks.Said += KeepQuiet;
        _fightNews.Begun += BeginFight;
        _fightNews.Looked += WatchFight;
        _fightNews.Ended += EndFight;
        _ride.BrakedBefore += AnswerRider;
    }

    protected override void OnDestroy()
    {
        _talks.Said -= KeepQuiet;
        _fightNews.Begun -= BeginFight;
        _fightNews.Looked -= WatchFight;
        _fightNews.Ended -= EndFight;
        _ride.BrakedBefore -= AnswerRider;
    }

    protected override void OnFrame()
    {
        if (Time.Now >= _lookAt && !IsBusy && _players.PlayerTransform is { } player)
        {
            _lookAt = Time.Now + BetweenLooks;
            if (!_fights.IsCombatModeEnabled && Time.Now >= _nextAt && _lamps.Hush == 0f && !ListenInRoom(player.Position))
            {
                ListenInStreet(player.Position);
            }
        }
    }

    /// <summary>Whoever has a front wheel before his knees says what he thinks of it, whatever was said before.</summary>
    private void AnswerRider(Vector3 place)
    {
        if (!IsBusy && Nearest(place, BeforeWheel) is { } startled)
        {
            _nextAt = 0.0;
            Say("riders", "braked", startled);
        }
    }

    private void KeepQuiet(TalkRow line) => _nextAt = Time.Now + BetweenTwo;

    /// <summary>Somebody says one of the lines that fit, if one is left that hasn't been heard for long.</summary>
    private bool Say(string talk, string when, AmbientNPC? speaker = null)
    {
        if (Choose(talk, when, speaker == null ? null : speaker.Figure?.Person ?? "") is not { } chosen)
        {
            return false;
        }

        speaker?.Speak(CallsUI.SecondsFor(chosen.Texts[0].Text));
        Say(chosen, speaker?.Transform.Position);
        return true;
    }

    /// <param name="person">Who is to say it; nothing for whoever fits.</param>
    private TalkRow? Choose(string talk, string when, string? person)
    {
        if (Time.Now < _nextAt || _talks.Find(talk) is not { } lines || !_talks.MayPlay(talk))
        {
            return null;
        }

        TalkRow? chosen = null;
        int fitting = 0;
        foreach (TalkRow line in lines.Rows)
        {
            bool isDue = when.Length > 0 ? line.When == when : _talks.Holds(line.When);
            if (isDue && IsFresh(line) && (when.Length > 0 || _said.IsFresh(line, SaidLately.LongRest)) && (person == null || CanSay(person, line.Who)) && Host.ShowChance.Happens(1f / ++fitting))
            {
                chosen = line;
            }
        }

        return chosen;
    }

    private void Say(TalkRow line, Vector3? from = null)
    {
        if (!IsFresh(line))
        {
            return;
        }

        _saidAt[line] = Time.Now;
        _talks.Say(line, from);
    }

    private bool IsFresh(TalkRow line) => !_saidAt.TryGetValue(line, out double last) || Time.Now - last >= Again;

    private bool CanSay(string person, string who)
    {
        bool isNamed = false;
        foreach (Speaker voice in speakers)
        {
            if (voice.who == who)
            {
                isNamed = true;
                if (voice.people.Contains(person))
                {
                    return true;
                }
            }
        }

        // Whoever has no body in the talks is only heard.
        return !isNamed && _talks.People.TryGetValue(who, out TalkPerson? known) && (known.Body.Length == 0 || known.Body == person);
    }

    /// <summary>Whoever has this body alone, and a name.</summary>
    private TalkPerson? NamedOf(string body) => _talks.People.Values.FirstOrDefault(one => !one.IsOneOfMany && _talks.BodyOf(one.Id) == body);

    private AmbientNPC? Nearest(Vector3 place, float within) => World.Find<FigurantPool>()?.NearestTo(place, within);
}
