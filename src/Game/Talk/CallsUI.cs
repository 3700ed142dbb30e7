using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Save.Settings;
using Corvane.Game.Social;
using Corvane.Game.Talk.Files;
using Corvane.Game.Talk.Voices;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Talk;

/// <summary>Shows what people call out while the game goes on: one line at a time, low in the picture.</summary>
public sealed class CallsUI : Component
{
    private const double BetweenLooks = 0.3;
    private const float Between = 0.2f, Least = 1.4f, ForLetter = 0.052f;

    /// <summary>Whoever has asked somebody looks at him first, and reads then.</summary>
    public const float ForAnswer = 1.6f;
    private const int MostWaiting = 2;

    /// <summary>Whoever has walked on so many metres has just read it, and hears it no second time for so many seconds.</summary>
    private const float WalkedOn = 5f;
    private const double JustRead = 15.0;

    /// <summary>Somebody of the street has been read by then, if the story has a word to say.</summary>
    private const float HalfRead = 0.5f;

    /// <summary>Whoever calls in passing is heard for some syllables; the rest one reads.</summary>
    private const int MostSyllables = 9, LettersToSyllable = 4;
    private const float ShortestSyllable = 0.1f, LongestSyllable = 0.2f;
    private const float MouthHeight = 1.5f;

    /// <summary>How long lips move, in seconds.</summary>
    private const float Breath = 0.5f, SaidForLetter = 0.045f;

    /// <summary>How far the arrow keeps from the line, in interface units.</summary>
    private const float ArrowOff = 34f;

    /// <summary>In a fight keys are listed along the lower edge: long lines would run under them.</summary>
    private const float OverKeys = 38f;

    /// <summary>A hint about keys stands above those, and a line so far above the hint.</summary>
    private const float OverHint = 8f;

    /// <summary>So high it goes above a head.</summary>
    private const float HighestOverHead = 480f;

    private const string PhoneSign = "<sprite name=\"phone\"> ";

    public Group? panel;
    public Label? text;

    /// <summary>Points to whoever calls, if the player looks for him or doesn't see him.</summary>
    public Rectangle? arrow;

    [Inject] private Talks _talks = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private SettingManager _settings = null!;
    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private Speech _speech = null!;
    [Inject] private HeadsInView _heads = null!;
    [Inject] private Sight _sight = null!;
    [Inject] private PhoneMessageService _messages = null!;

    private readonly Queue<(TalkRow Row, Vector3? From, bool IsSought)> _waiting = [];

    /// <summary>What the story was saying when somebody was spoken to in passing: it comes once he has answered.</summary>
    private readonly Queue<(TalkRow Row, Vector3? From, bool IsSought)> _putOff = [];
    private readonly Dictionary<(string Who, string Line, bool IsOnPhone), string> _written = [];
    private readonly List<CallsUI> _all = [];
    private LessonsUI? _hints;
    private readonly Dictionary<TalkRow, (double At, Vector3 Where)> _read = [];
    private TalkRow? _shown;

    /// <summary>Nobody begins a third time whom others have cut short twice.</summary>
    private TalkRow? _saidAgain;
    private double _until, _shownAt, _nextAt, _syllableAt, _enabledAt, _halfRead = double.PositiveInfinity;
    private (string Sound, Vector3 From) _voice;
    private int _syllables;
    private double _silentAt;
    private bool _isMoving;
    private Vector3? _sought, _from;
    private Transform? _speaker;
    private bool _isUnseen;
    private double _lookAt;
    private long _answeredIn = -1;
    private float? _lowest;
    private HeadsInView.Detour _detour;
    private TalkRow? _answer;

    /// <summary>How long a line stays.</summary>
    public static float SecondsFor(string line) => Least + ForLetter * line.Length;

    /// <summary>Whether somebody's line stands in the picture and isn't read yet.</summary>
    public bool IsBeingRead => _shown != null && Time.Now < _until;

    /// <summary>Whether whoever calls something now has to wait until others have been read.</summary>
    public bool IsBusy => IsBeingRead || _waiting.Count + _putOff.Count > 0;

    /// <summary>Whether it is only somebody of the street.</summary>
    public bool IsFromStreet => _halfRead < double.PositiveInfinity;

    protected override void OnWake()
    {
        if (panel != null)
        {
            panel.Alpha = 0f;
        }

        _talks.Said += Say;
        _notices.Started += FallSilent;
        _game.OnSwitchScene += FallSilent;
    }

    protected override void OnEnable()
    {
        _enabledAt = Time.RealNow;

        // Whoever was being read elsewhere would stand below what is read here.
        _all.Clear();
        World.FindAll(_all);
        _all.FindAll(other => other != this).ForEach(static other => other.FallSilent());
    }

    protected override void OnDestroy()
    {
        _talks.Said -= Say;
        _notices.Started -= FallSilent;
        _game.OnSwitchScene -= FallSilent;
    }

    /// <summary>A conversation begins, and nobody talks into it; or what was being said is over.</summary>
    public void FallSilent()
    {
        _waiting.Clear();
        _putOff.Clear();
        _read.Clear();
        _syllables = 0;
        _until = _nextAt = 0.0;
        _halfRead = double.PositiveInfinity;
        if (_notices.Running != null)
        {
            // A conversation has his hands from now on.
            _speech.End(0f);
        }
        else
        {
            _speech.End();
        }

        if (panel != null)
        {
            panel.Alpha = 0f;
        }
    }

    /// <summary>Who comes third comes too late to be heard, and nobody says in one breath what he is just saying.</summary>
    private void Say(TalkRow row)
    {
        _all.Clear();
        World.FindAll(_all);
        if (_all.Exists(other => other != this && (!IsActiveAndEnabled || other._enabledAt > _enabledAt)))
        {
            // Over a race or a song it is read there.
            return;
        }

        if (_game.IsInteracting && _answeredIn != Time.FrameNumber && (row != _shown || Time.Now >= _until))
        {
            // Whoever is asked answers at once. A word in passing only puts off what the story was saying.
            bool isInPassing = _talks.SaidFrom != null || _players.IsPlayed(row.Who), isUnread = IsBeingRead && !IsFromStreet && Time.Now < double.Lerp(_shownAt, _until, HalfRead);
            (TalkRow Row, Vector3? From, bool IsSought)[] cut = isUnread && _shown != row && _shown != _saidAgain ? [(_shown!, null, false)] : [];
            _saidAgain = isInPassing && cut.Length > 0 ? _shown : _saidAgain;
            cut = isInPassing ? [.. cut, .. _waiting.Concat(_putOff).Where(call => call.From == null && call.Row != row)] : [];
            (_answeredIn, _answer) = (Time.FrameNumber, row);
            FallSilent();
            Array.ForEach(cut, _putOff.Enqueue);
        }
        else if (!_fights.IsCombatModeEnabled && _read.TryGetValue(row, out (double At, Vector3 Where) before) && Time.Now - before.At < JustRead && Vector3.Distance(before.Where, Here) > WalkedOn)
        {
            return;
        }

        if (_talks.SaidFrom == null)
        {
            LetStreetPass();
        }

        if (_waiting.Count < MostWaiting && !_waiting.Any(other => other.Row == row) && (row != _shown || Time.Now >= _until))
        {
            _waiting.Enqueue((row, _talks.SaidFrom, _talks.IsSought));
            if (_talks.SaidFrom == null && _waiting.Count == 1)
            {
                // A joke that waits for a tofu seller is none any more.
                _nextAt = Math.Min(_nextAt, _halfRead);
            }
        }
    }

    /// <summary>What passers-by still wanted to say isn't worth a word that the story waits with.</summary>
    private void LetStreetPass()
    {
        for (int left = _waiting.Count; left > 0; left--)
        {
            if (_waiting.Dequeue() is { From: null } call)
            {
                _waiting.Enqueue(call);
            }
        }
    }

    protected override void OnFrame()
    {
        while (Time.Now >= _nextAt && (_waiting.TryDequeue(out (TalkRow Row, Vector3? From, bool IsSought) call) || _putOff.TryDequeue(out call)))
        {
            // A conversation has the word.
            if (_notices is { Running: null } && call.Row.Texts.Length > 0)
            {
                Show(call.Row, call.From);
                _sought = call.IsSought ? call.From : null;
                _halfRead = call.From == null ? double.PositiveInfinity : double.Lerp(Time.Now, _until, HalfRead);
                Speak(call.Row, call.From);
                Move(call.Row, call.From);
                (_from, _speaker, _lookAt) = (call.From, _players.IsPlayed(SpeakerOf(call.Row)) ? null : _speech.Speaker, 0.0);
            }
        }

        if (_isMoving && Time.Now >= _silentAt)
        {
            _isMoving = false;
            _speech.End();
        }

        if (_syllables > 0 && Time.Now >= _syllableAt)
        {
            _syllables--;
            _syllableAt = Time.Now + Host.Sound.Chance.Between(ShortestSyllable, LongestSyllable);
            _audio.PlaySFXAtPosition(_voice.Sound, _voice.From);
        }

        // One text at a time: while something is explained time stands still, and whoever calls is read afterwards.
        bool isCovered = _uiRegistry.GetTutorialController() is { IsActive: true };
        float goal = Time.Now < _until && !isCovered ? 1f : 0f;
        if (panel != null)
        {
            panel.Alpha = goal;
        }

        if (panel?.Transform is Rectangle place && goal > 0f)
        {
            _lowest ??= place.Offset.Y;
            _hints = _hints.IsAlive() ? _hints : World.Find<LessonsUI>();
            float above = _hints is { panel: { Alpha: > 0f, Transform: Rectangle hint } } ? hint.Offset.Y + hint.Height + OverHint : 0f;
            float low = MathF.Max(above, _lowest.Value + (_fights.IsCombatModeEnabled ? OverKeys : 0f));
            if (_players.PlayerManager is { Stats.IsKnockedDown: true })
            {
                // Whoever lies on the ground has his head where the line stands.
                low += _heads.PassBy(new Vector2(place.Offset.X + place.Width * 0.5f, low + place.Height * 0.5f), place.Size * 0.5f, HighestOverHead, ref _detour);
            }

            place.Offset = place.Offset with { Y = low };
        }

        PointTo(goal > 0f ? _sought ?? Unseen() : null);
    }

    /// <summary>Where whoever is being read stands, if he isn't in the picture: a voice without a side sounds like nobody's.</summary>
    private Vector3? Unseen()
    {
        if ((_speaker is { Object: { IsDestroyed: false, IsActive: true } } speaker ? speaker.Position : _from) is not { } place)
        {
            return null;
        }

        if (Time.Now >= _lookAt)
        {
            _lookAt = Time.Now + BetweenLooks;
            _isUnseen = !_sight.Sees(place, 0f);
        }

        return _isUnseen ? place : null;
    }

    private void PointTo(Vector3? place)
    {
        if (arrow == null || (place == null && !arrow.Object.ActiveSelf))
        {
            return;
        }

        arrow.Object.SetActive(place != null);
        if (place is { } from && _players.PlayerTransform is { } player && Host.Cameras.Main is { } camera)
        {
            Vector3 ahead = Maths.Normalize(Maths.Level(camera.View.Forward)), way = Maths.Normalize(Maths.Level(from - player.Position));
            float toRight = way.X * ahead.Z - way.Z * ahead.X, forward = Vector3.Dot(way, ahead);
            // Behind the line's end it covers no letter, whatever side it points to.
            arrow.Offset = new Vector2(arrow.Above!.Size.X * 0.5f + ArrowOff, 0f);
            arrow.LocalRotation = Maths.Turn(0f, 0f, -MathF.Atan2(toRight, forward) / Maths.DegreesToRadians);
        }
    }

    private void Speak(TalkRow row, Vector3? from)
    {
        if (from is { } place && Host.Assets.Get<SpeechVoices>(SpeechVoices.SharedKey)?.Of(row.Who) is { } voice)
        {
            _voice = (voice.sound, place + Vector3.UnitY * MouthHeight);
            _syllables = Math.Min(MostSyllables, 1 + row.Texts[0].Text.Length / LettersToSyllable);
            _syllableAt = Time.Now;
        }
    }

    /// <summary>Whoever is seen to say it moves his lips and hands, as long as that takes.</summary>
    private void Move(TalkRow row, Vector3? from)
    {
        if (_players.PlayerManager is not { } player)
        {
            return;
        }

        string line = row.Texts[0].Text, who = SpeakerOf(row), body = from != null ? "" : _players.IsPlayed(who) ? player.Object.GetBelow<PersonFigure>()?.Person ?? "" : _talks.BodyOf(who);
        if (from != null || body.Length > 0)
        {
            _speech.Begin(body, from ?? player.Transform.Position, line.Contains('?'));
            (_isMoving, _silentAt) = (true, Time.Now + Breath + SaidForLetter * line.Length);
        }
    }

    /// <summary>The hero's lines are the player's, whoever that is, unless the hero himself stands beside him.</summary>
    private string SpeakerOf(TalkRow row) => row.Who == Talks.Hero && _players.PlayerManager is { character: { } played } player && played.characterId != Talks.Hero
        && !_speech.IsSeen(_talks.BodyOf(Talks.Hero), player.Transform.Position) ? played.characterId : row.Who;

    private Vector3 Here => _players.PlayerTransform?.Position ?? default;

    /// <summary>Whether somebody speaks whom one knows and who isn't here: a sign tells it, or one would look for him.</summary>
    private bool IsOnPhone(string who, Vector3? from) => from == null && _messages.HasPhone && !_fights.IsCombatModeEnabled && !_players.IsPlayed(who)
        && _talks.People.GetValueOrDefault(who) is { IsOneOfMany: false, Body.Length: > 0 } && !_speech.IsSeen(_talks.BodyOf(who), Here);

    private void Show(TalkRow row, Vector3? from)
    {
        string line = row.Texts[Math.Min(Host.Texts.Language, row.Texts.Length - 1)].Text;
        line = _settings.CensorDialogue ? CensorshipSystem.CensorText(line) : line;
        if (text != null)
        {
            // Who calls it again calls it in the same words.
            string who = SpeakerOf(row);
            bool isOnPhone = IsOnPhone(who, from);
            if (!_written.TryGetValue((who, line, isOnPhone), out string? whole))
            {
                _written.Add((who, line, isOnPhone), whole = $"<color=#F6C344>{(isOnPhone ? PhoneSign : "")}<b>{_talks.NameOf(who)}</b></color>  {line}");
            }

            text.Text = whole;
        }

        (_shown, _shownAt) = (row, Time.Now);
        _read[row] = (Time.Now, Here);
        _until = Time.Now + SecondsFor(line) + (row == _answer ? ForAnswer : 0f);
        _nextAt = _until + Between;
    }
}
