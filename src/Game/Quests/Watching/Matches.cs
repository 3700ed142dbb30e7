using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Quests.World;
using Corvane.Game.Things;

namespace Corvane.Game.Quests.Watching;

/// <summary>
/// Something that is searched for in the dark. The interact key strikes a match, which burns for a few steps; whatever it passes is
/// seen, and with the last of it the step goes on. Calls: a number, or its word, for each thing that the light falls on; when=nearer and
/// when=farther for a match that shows nothing new.
/// </summary>
public sealed class Matches : StepPart
{
    private const string Holds = "gesture_offer";
    private const int KiteAfter = 3;

    /// <summary>Whoever begins so near is near, and a smaller way than the second is none.</summary>
    private const float Near = 3.5f, Steps = 0.3f, OverHead = 2.1f;

    /// <summary>Where one needs light it is dark: within so many metres so much is left of all lamps around, and so much of it goes in a second.</summary>
    private const float Dark = 6f, Left = 0.12f, Fading = 0.5f;

    /// <summary>The seconds that a match burns, and how far its light reaches.</summary>
    public float burns = 4f;
    public float reaches = 1.7f;

    /// <summary>What is there, from here, the last of it what he looks for; and what is only there in the light.</summary>
    public List<Vector3> places = [];
    public List<SceneObject> shown = [];
    public string thing = "match";
    public string glow = "";
    public string prompt = "STRIKE_MATCH";

    [Inject] private AudioManager _audio = null!;
    [Inject] private TownLamps _lamps = null!;

    private readonly HashSet<int> _found = [];
    private HeldThing? _match;
    private ClipPlayer? _body;
    private Transform? _goal;
    private double _outAt;
    private int _struck;
    private float _before = Near;
    private bool _isNear, _owesAnswer, _isDim;

    /// <summary>Whether he has light.</summary>
    public bool IsBurning => _match.IsAlive();

    /// <summary>Whoever has used a few of them is shown where to go.</summary>
    public override Transform? Target => _struck > KiteAfter ? _goal : null;

    /// <summary>One match at a time: whoever has light looks about.</summary>
    internal override bool IsOffered => !IsBurning;

    /// <summary>It can be done anywhere here, so the sign comes along with him.</summary>
    internal override Vector3? SignPlace => Player is { } player ? player.Transform.Position + Vector3.UnitY * OverHead : null;

    internal override bool HasKey => !_found.Contains(places.Count - 1);

    internal override bool OnKey()
    {
        if (Player?.Animator?.Playback is not { } body)
        {
            return false;
        }

        PutOut();
        _struck++;
        float away = Maths.Level(Transform.PointToWorld(places[^1]) - body.Transform.Position).Length();
        (_isNear, _before, _owesAnswer) = (MathF.Abs(away - _before) < Steps ? _isNear : away < _before, away, true);
        _audio.PlaySFXAtPosition("Strike", Transform.Position);
        (_body, _match, _outAt) = (body, HeldThing.Give(body, thing), Time.Now + burns);
        body.Layers[ClipPlayer.BearingLayer].Parts = BodyParts.RightArm;
        body.Play(Host.Animation.ClipOf(Holds), 0.1f, ClipPlayer.BearingLayer);
        if (glow.Length > 0 && _match != null)
        {
            Host.Effects.PlayOn(glow, _match.Transform);
        }

        return true;
    }

    protected override void OnStart()
    {
        Thing.Offer(prompt);
        _goal = World.Create("Place", Transform).Transform;
        _goal.LocalPosition = places[^1];
        shown.ForEach(static thing => thing.SetActive(false));
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        Dim();
        if (IsBurning && Time.Now >= _outAt)
        {
            PutOut();
        }

        for (int i = 0; i < places.Count; i++)
        {
            bool isLit = IsBurning && Player is { } player && Maths.Level(Transform.PointToWorld(places[i]) - player.Transform.Position).Length() < reaches;
            if (i < shown.Count && shown[i].ActiveSelf != isLit)
            {
                shown[i].SetActive(isLit);
            }

            if (isLit && _found.Add(i))
            {
                _owesAnswer = false;
                FallSilent();
                Say(i + 1);
                if (i == places.Count - 1)
                {
                    PutOut();
                    Finish();
                    return;
                }
            }
        }

        // What the light shows tells whether he comes nearer.
        if (_owesAnswer)
        {
            _owesAnswer = false;
            SayInstead(_isNear ? "nearer" : "farther");
        }
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        PutOut();
        _lamps.Power = _isDim ? 1f : _lamps.Power;
        _isDim = false;
    }

    private void Dim()
    {
        if (Thing.IsTalking)
        {
            // A talk has lamps of its own.
            return;
        }

        bool isAt = IsPlayerWithin(Dark);
        if (isAt || _isDim)
        {
            _lamps.Power = Maths.MoveToward(_lamps.Power, isAt ? Left : 1f, Fading * Time.FrameTime);
            _isDim = _lamps.Power < 1f;
        }
    }

    private void PutOut()
    {
        if (_match.IsAlive())
        {
            _match.Object.Destroy();
            _body?.Layers[ClipPlayer.BearingLayer].FadeTo(0f, 0.25f);
        }

        _match = null;
    }
}
