using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Game.Core;
using Corvane.Game.Talk;

namespace Corvane.Game.Fighters.Enemies;

/// <content>How one tells him from the others, also from behind and at ten metres.</content>
public partial class EnemyAI
{
    /// <summary>How many of his taunts are a false start instead of his gang's.</summary>
    private const float BooShare = 0.3f;

    /// <summary>So long he shows a gesture that is a way to stand, and has no end of its own.</summary>
    private const float StandsFor = 2.2f;

    /// <summary>So near he can't look away.</summary>
    private const float WatchesWithin = 9f;

    /// <summary>Everybody has a line of his own for the first time he steps in on a day.</summary>
    private const string SaysStart = "SAYS_";

    /// <summary>How those stand who are next, and can't wait.</summary>
    private static readonly string[] s_urging = ["stand_beat", "stand_guard", "stand_cheer"];

    [Inject] private protected Talks _talks = null!;
    [Inject] private SaidLately _said = null!;

    private GangManner? _manner;
    private MotionClip? _ownBearing;
    private MotionClip? _urges;
    private Mixer? _fightGaits;
    private Mixer? _calmGaits;
    private bool _hasSpoken;
    private EnemyAI? _patient;
    private bool _owesRoar;
    private bool _owesLook;
    private Alarm? _fetching;
    private Alarm? _dropping;

    /// <summary>How fast his own way of coming is; faster, he runs like everybody.</summary>
    public float OwnGaitSpeed { get; private set; } = 1.1f;

    /// <summary>What he still has to show before he goes on.</summary>
    internal bool ShowWhatIsDue()
    {
        string? clip = _owesRoar ? "rage_roar" : _owesLook ? "shield_drop" : _owesFetch ? "bottle_fetch" : null;
        if (_owesFetch)
        {
            (_fetching ??= new Alarm(this, TakeInHand)).Set(Host.Animation.ClipOf("bottle_fetch").TimeOf("take") ?? 0f);
        }

        if (_owesLook)
        {
            // The dented lid lies on the ground until he has another one.
            (_dropping ??= new Alarm(this, () => _worn?.SetActive(!IsArmorBroken))).Set(Host.Animation.ClipOf("shield_drop").TimeOf("drop") ?? 0f);
        }

        _owesRoar = _owesLook = _owesFetch = false;
        if (clip == null)
        {
            return false;
        }

        Gesture(Host.Animation.ClipOf(clip));
        return true;
    }

    /// <summary>He says that it is his turn: the first of three warnings.</summary>
    internal virtual void AnnounceTurn()
    {
        if (IsInDuel)
        {
            return;
        }

        Gesture(_manner?.greets ?? Host.Animation.ClipOf("say_mine"), StandsFor);
        _enemies.TellTurn(this);
        if (Lesson == FightLesson.None)
        {
            SayOwnLine();
        }
    }

    private void SayOwnLine()
    {
        if (_hasSpoken)
        {
            return;
        }

        _hasSpoken = true;
        string line = SaysStart + characterData?.characterId.ToUpperInvariant();
        if (Host.Texts.Has(line) && _said.IsNew(line, "", SaidLately.Rest))
        {
            _talks.CallOut(characterData!.characterName, line);
        }
    }

    /// <summary>Whether he stands there with nothing to do.</summary>
    internal bool IsStandingWell => CurrentState == State.Circling && !IsPosing && !IsInCourtesyPause && WayLeft <= 0f;

    internal virtual void Taunt()
    {
        MotionClip? own = _archetype?.Taunt ?? _manner?.taunt;
        Gesture(own == null || Host.ShowChance.Happens(BooShare) ? Host.Animation.ClipOf("say_boo") : own, StandsFor);
    }

    internal virtual void Mourn()
    {
        if (_manner?.mourns is { } clip)
        {
            Gesture(clip, StandsFor);
        }
    }

    /// <summary>How he stands before his man, if it isn't with his fists up as always.</summary>
    private protected virtual MotionClip? FightingStance => null;

    /// <summary>Whether he shows something and stands for it.</summary>
    public bool IsGesturing => IsPosing;

    internal void ShowGesture(string clip) => Gesture(Host.Animation.ClipOf(clip), StandsFor);

    internal void EndGesture() => EndPose();

    private void TakeBearing()
    {
        string gang = GangManner.KeyStart + (characterData?.faction ?? CharacterFaction.None);
        _manner = Host.Assets.Has<GangManner>(gang) ? Host.Assets.Get<GangManner>(gang) : null;
        string idle = CurrentStance?.IdleCombatAnimation?.Name ?? "street_idle", gait = _archetype?.Gait?.Name ?? "walk_fwd";
        _ownBearing = Host.Animation.ClipOf(idle);
        _urges = Host.Animation.ClipOf(s_urging[Object.Id % s_urging.Length]);
        _fightGaits = GaitsOf([idle, gait, .. FightingGaits]);
        _calmGaits = GaitsOf("idle", "walk", "run");
        MotionClip own = Host.Animation.ClipOf(gait);
        OwnGaitSpeed = own.Travel.Z / own.Length;
        if (characterData != null && GetBelow<PersonFigure>(true) is { } figure && Host.Assets.Has<PersonModel>(characterData.characterId))
        {
            figure.Person = characterData.characterId;
        }
    }

    /// <summary>Nobody stands about with folded arms while others fight right before him.</summary>
    private bool WatchesFight => !IsInCombat && _fights is { IsCombatModeEnabled: true, IsInCombatIntro: false } && _players.PlayerTransform is { } player
        && Vector3.DistanceSquared(player.Position, Transform.Position) < WatchesWithin * WatchesWithin;

    /// <summary>Fists are for fights: at other times he walks like everybody.</summary>
    private void TakeGait(bool isFighting)
    {
        bool isNext = !isFighting && (IsLookingOn || WatchesFight) && _fights.IsCombatModeEnabled;
        Gaits = isFighting ? _fightGaits : _calmGaits;
        Bearing = isFighting ? _ownBearing : null;
        AtEase = isFighting ? FightingStance : isNext ? _urges : _manner?.waits;
    }
}
