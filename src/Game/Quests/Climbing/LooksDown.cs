using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Cameras;
using Corvane.Engine.Content;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Things;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Quests.Climbing;

/// <summary>
/// Somebody high up looks round, and finds one face among many by letting his eyes rest on it. Whoever doesn't gets a hint, then
/// something flashes there. Calls: when=look and hint.
/// </summary>
public sealed class LooksDown : StepPart
{
    private const float BeginsWithinMetres = 8f;

    /// <summary>So far round it nobody strolls past with his eyes on the ground: only one looks elsewhere.</summary>
    private const float AllLookWithinMetres = 32f;

    /// <summary>In degrees: how much is in the picture, and how far down he looks.</summary>
    private const float LensDegrees = 48f, LowerDegrees = 42f, SteepestDegrees = 75f, ShallowestDegrees = 26f;

    /// <summary>He leans out so far that he doesn't look at what he holds on to.</summary>
    private const float Leans = 0.55f;
    private const double HintAfterSeconds = 9.0, FlashesAfterSeconds = 18.0, SecondsBetweenFlashes = 2.5;

    /// <summary>From where he looks, and whom he has to find.</summary>
    [MustBeSet] public Transform? eye;
    [MustBeSet] public ClipPlayer? face;

    /// <summary>What all others here do, and what he does instead, with what in his hands.</summary>
    public ClipTransition? others;
    public ClipTransition? does;
    public string holds = "";

    /// <summary>How near the middle of the picture, and for how long.</summary>
    public float degrees = 8f;
    public float seconds = 0.8f;

    [Inject] private AudioManager _audio = null!;

    private Doubles? _doubles;
    private PlayerManager? _looker;
    private VirtualCamera? _eyes;
    private float _rests;
    private double _since, _flashesAt;
    private bool _isFound, _hasHint;

    public bool IsLooking => _looker.IsAlive();

    /// <summary>Where that face is.</summary>
    public Vector3 Face => face!.Transform.Position + Vector3.UnitY * 1.5f;

    public override bool IsInHand => IsLooking;

    internal override bool IsOffered => false;

    protected override void OnStart()
    {
        List<ClipPlayer> people = [];
        Object.GetAllBelow(people, true);
        people.ForEach(one => one.Play(one == face ? does : others));
        HeldThing.Give(face!, holds);
        _doubles = new Doubles(Object);
        _doubles.Hide();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (_isFound || !Step.IsOpen || Player is not { } player)
        {
            return;
        }

        if (!IsLooking)
        {
            if (IsPlayerWithin(BeginsWithinMetres))
            {
                Begin(player);
            }

            return;
        }

        Look(player);
        double since = Time.Now - _since;
        if (since > HintAfterSeconds && !_hasHint)
        {
            _hasHint = true;
            Say("hint");
        }

        if (since > FlashesAfterSeconds && Time.Now >= _flashesAt)
        {
            _flashesAt = Time.Now + SecondsBetweenFlashes;
            Host.Effects.Play("Perfect", Face, Vector3.UnitY);
        }

        float away = Maths.Angle(_eyes!.Transform.Forward, Face - _eyes.Transform.Position);
        _rests = away < degrees ? _rests + Time.FrameTime : 0f;
        if (_rests >= seconds)
        {
            _isFound = true;
            _audio.PlaySFXAtPosition("ObjectiveReveal", Face);
            End();
            Finish();
        }
    }

    protected override void OnDisable()
    {
        _doubles?.Show();
        End();
        base.OnDisable();
    }

    private protected override void OnInterrupted()
    {
        End();
        (_isFound, _hasHint, _rests) = (false, false, 0f);
    }

    private void Begin(PlayerManager player)
    {
        (_looker, _since) = (player, Time.Now);
        HoldPlayer(player, PlayerFreedom.Walk);
        player.OnlyLooks = true;
        player.model?.SetActive(false);
        if (World.Find<FigurantPool>() is { } passersBy)
        {
            passersBy.Close(Transform.Position, AllLookWithinMetres);
            passersBy.DespawnAll();
        }

        Look(player);
        Say("look");
    }

    /// <summary>He turns his head as always, only that everybody is below him.</summary>
    private void Look(PlayerManager player)
    {
        if (player.Get<PlayerCameraController>() is { } head)
        {
            Vector3 ahead = Vector3.Transform(Vector3.UnitZ, Maths.Turn(head.GetYaw(), Math.Clamp(head.GetPitch() + LowerDegrees, ShallowestDegrees, SteepestDegrees)));
            Vector3 from = eye!.Position + Maths.Normalize(Maths.Level(ahead)) * Leans;
            _eyes = LookFrom(from, from + ahead, LensDegrees, 0f);
            _eyes.CutsAway = true;
        }
    }

    private void End()
    {
        if (_looker.IsAlive())
        {
            _looker.OnlyLooks = false;
            _looker.model?.SetActive(true);
            World.Find<FigurantPool>()?.OpenAll();
        }

        FreePlayer();
        LookAway();
        _looker = null;
    }
}
