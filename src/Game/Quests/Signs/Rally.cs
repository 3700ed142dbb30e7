using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Game.Core.Audio;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Things;

namespace Corvane.Game.Quests.Signs;

/// <summary>
/// Somebody who only talks to whoever plays with him: a shuttlecock flies to and fro, and the interact key sends it back when
/// it is near. After some returns, or enough misses, he has had his game, and says what he has to say. Calls: when=serve, miss,
/// won, lost where enough misses say something else, and a number for what he says to that return.
/// </summary>
public sealed class Rally : StepPart
{
    /// <summary>From where to where it flies.</summary>
    private const float Highest = 1.5f, Wrist = 1.55f, Before = 0.45f;

    /// <summary>The same for what flies into a mouth, and from how far beside them one sees it.</summary>
    private const float Low = 0.7f, Mouth = 0.16f, Beside = 3.1f, Lens = 46f;

    /// <summary>So long after he begins to throw it leaves his hand.</summary>
    private const float Release = 0.36f;

    /// <summary>A swing at nothing takes so long.</summary>
    private const float Swing = 0.55f, Pause = 1.1f, First = 1.6f, Chewing = 2f;

    /// <summary>So many times as fast as to a chair he goes to his place.</summary>
    private const float Hurry = 3f;

    /// <summary>Whoever wants to walk for so long leaves the game, and may begin another.</summary>
    private const double WalksOff = 0.7;

    public int needed = 5;
    public int misses = 4;

    /// <summary>
    /// What both have in their hands, and what flies between them. What is thrown comes out of his hands alone, flies into an open
    /// mouth, and doesn't come back.
    /// </summary>
    public string racket = "racket";
    public string shuttle = "props/shuttle";
    public bool isThrown;

    /// <summary>What the interact key says before he has had his game; otherwise his name.</summary>
    public string invitation = "";

    /// <summary>What the interact key says meanwhile.</summary>
    public string prompt = "WORK_HIT";

    /// <summary>What it says until the moment has come; nothing where it always says the same.</summary>
    public string waits = "";

    /// <summary>How many times as large it flies as it lies in a hand.</summary>
    public float shuttleSize = 1f;

    /// <summary>How far apart they play.</summary>
    public float apart = 3.8f;

    /// <summary>How long it flies at first, how much quicker each time, and at the quickest; how short before its end it is hit.</summary>
    public float flight = 1.35f;
    public float quicker = 0.07f;
    public float shortest = 0.95f;
    public float near = 0.42f;
    public ClipTransition? swing;

    /// <summary>What the player does instead, if he does anything else.</summary>
    public ClipTransition? answer;

    [Inject] private AudioManager _audio = null!;

    private Routine? _game;
    private float _left;
    private int _hits;
    private double _readyAt, _stoodAt;
    private bool _isHit, _isOver;

    public bool IsPlaying => _game is { IsRunning: true };

    /// <summary>Whether now is the moment.</summary>
    public bool IsDue => _left > 0f && _left < near && Time.Now >= _readyAt;

    public override bool MayLeave => !IsPlaying;

    internal override bool HasKey => !_isOver;

    internal override bool IsToBeWatched => IsPlaying && waits.Length > 0 && !IsDue;

    internal override bool OnKey()
    {
        if (!IsPlaying)
        {
            _game = Player is { IsMovingToPosition: false } player ? Run(Play(player)) : null;
            return _game != null;
        }

        if (Time.Now < _readyAt || Player is not { Animator.Playback: { } body })
        {
            return false;
        }

        _isHit = IsDue;
        _readyAt = Time.Now + Swing;
        Strike(body, answer ?? swing, isThrown ? "" : "Woosh");
        return true;
    }

    private protected override void OnBegun() => Invite();

    protected override void OnFrame()
    {
        base.OnFrame();
        if (IsPlaying && waits.Length > 0 && IsLookedAt)
        {
            Offer();
        }

        _stoodAt = IsPlaying && IsLookedAt && Player is { } player && player.Input.move != Vector2.Zero ? _stoodAt : Time.Now;
        if (Time.Now - _stoodAt > WalksOff)
        {
            _game!.Stop();
        }
    }

    protected override void OnDisable()
    {
        _game?.Stop();
        base.OnDisable();
    }

    private IEnumerator Play(PlayerManager player)
    {
        ClipPlayer other = Person.clips!;
        Transform own = other.Transform;
        HoldPlayer(player);

        // Whoever walks to his place already knows why, and sees that the key has done something.
        Say("serve");
        Count(0);
        bool isThere = false;
        player.MoveToPosition(own.Position + own.Forward * apart, () => isThere = true, Hurry);
        yield return Wait.Until(() => isThere || !player.IsMovingToPosition);
        player.Transform.Rotation = Maths.Look(Maths.Level(own.Position - player.Transform.Position));
        player.LookAhead();
        Watch(player.Transform, own);
        HeldThing? his = HeldThing.Give(other, racket), mine = !isThrown && player.Animator?.Playback is { } body ? HeldThing.Give(body, racket) : null;
        SceneObject ball = World.Create("Shuttle", scene: Object.Scene);
        ball.Add<MeshRenderer>().Meshes = [shuttle];
        ball.Transform.LocalScale = new Vector3(shuttleSize);
        ball.SetActive(false);
        try
        {
            yield return Wait.Seconds(First);
            int hits = 0;
            for (int missed = 0; hits < needed && missed < misses;)
            {
                Strike(other, swing, "Woosh");
                if (isThrown)
                {
                    yield return Wait.Seconds(Release);
                }

                yield return Run(Fly(ball.Transform, own, player.Transform, MathF.Max(shortest, flight - quicker * hits), true));
                if (!_isHit)
                {
                    missed++;
                    Say("miss");
                    ball.SetActive(false);
                    yield return Wait.Seconds(Pause);
                    continue;
                }

                Say($"{++hits}");
                Count(hits);
                if (isThrown)
                {
                    _audio.PlaySFXAtPosition("Eat", player.Transform.Position);
                    ball.SetActive(false);
                    yield return Wait.Seconds(Chewing);
                    continue;
                }

                yield return Run(Fly(ball.Transform, player.Transform, own, MathF.Max(shortest, flight - quicker * hits), false));
            }

            ball.SetActive(false);
            _ = (hits < needed && Say("lost")) || Say("won");
            yield return Wait.Seconds(Pause);
            _isOver = true;
        }
        finally
        {
            ball.Destroy();
            LookAway();
            foreach (HeldThing? held in (ReadOnlySpan<HeldThing?>)[his, mine])
            {
                if (held.IsAlive())
                {
                    held.Object.Destroy();
                }
            }

            FreePlayer();
            Invite();
        }

        _game = null;
        Thing.GoOn();
    }

    private void Invite()
    {
        if (_isOver || invitation.Length == 0)
        {
            Thing.Offer(Person.ShownName, InteractionType.DIALOGUE);
        }
        else
        {
            Thing.Offer(invitation);
        }
    }

    private void Count(int hits)
    {
        _hits = hits;
        Offer();
    }

    /// <summary>Beside what the key does stands how often it has.</summary>
    private void Offer() => Thing.Offer($"{Host.Texts.Get(IsToBeWatched ? waits : prompt)}  {_hits}/{needed}");

    /// <summary>From beside him, so that one sees both, and what flies between them; an open mouth is only seen from the side.</summary>
    private void Watch(Transform player, Transform other)
    {
        if (isThrown)
        {
            Vector3 between = Vector3.Lerp(player.Position, other.Position, 0.5f) + Vector3.UnitY * 1.6f;
            LookFrom(between - player.Right * Beside, between, Lens, 0.7f);
        }
        else
        {
            LookFrom(player.Position - player.Forward * 2.9f + player.Right * 1.7f + Vector3.UnitY * 2f, Vector3.Lerp(player.Position, other.Position, 0.6f) + Vector3.UnitY * 1.75f, Lens, 0.7f);
        }
    }

    /// <summary>High first, then nearly straight down, as they do.</summary>
    private IEnumerator Fly(Transform ball, Transform from, Transform to, float seconds, bool isToPlayer)
    {
        _isHit = false;
        ball.Object.SetActive(true);
        Vector3 start = from.Position + from.Forward * Before + Vector3.UnitY * Wrist, end = to.Position + to.Forward * (isThrown ? Mouth : Before) + Vector3.UnitY * Wrist, before = start;
        for (float time = 0f; time < seconds && (!_isHit || isThrown) && ball.Object.IsAlive(); time += Time.FrameTime)
        {
            float share = time / seconds, along = 1f - (1f - share) * (1f - share);
            Vector3 place = Vector3.Lerp(start, end, along) + Vector3.UnitY * ((isThrown ? Low : Highest) * 4f * share * (1f - share));
            ball.Place(place, Maths.FromTo(-Vector3.UnitY, Maths.Normalize(place == before ? end - start : place - before)));
            before = place;
            _left = isToPlayer ? seconds - time : 0f;
            yield return null;
        }

        _left = 0f;
    }

    private void Strike(ClipPlayer body, ClipTransition? gesture, string sound)
    {
        Gesture(body, gesture, Swing);
        if (sound.Length > 0)
        {
            _audio.PlaySFXAtPosition(sound, body.Transform.Position);
        }
    }
}
