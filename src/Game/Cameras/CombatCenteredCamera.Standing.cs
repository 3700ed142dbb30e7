using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Player;

namespace Corvane.Game.Cameras;

/// <content>What the camera does by itself for somebody who stands and doesn't look about: it looks over the shoulder beside which whom he faces is seen.</content>
public sealed partial class CombatCenteredCamera
{
    private const float WithinReach = 8f;

    [Inject] private PlacesInReach _placesInReach = null!;

    private float _shoulder, _shoulderVelocity;

    /// <summary>Where the player stands still for so many seconds, the camera steps aside within a time if somebody is one with him in the picture.</summary>
    public float restsAfter = 0.8f;
    public float restTime = 0.55f;

    /// <summary>From then on, in seconds, the view keeps still until he walks or looks round: whoever only passes moves no picture.</summary>
    public float restsStillAfter = 1.8f;

    /// <summary>Half as wide somebody is in the picture, and at most so much of its distance the camera stands beside the player: where that takes him out of the middle third, the picture turns to him.</summary>
    private const float HalfWidth = 0.27f, MostBeside = 0.42f;

    /// <summary>Who stands about is looked at so often, within so many metres before and behind him.</summary>
    private const double SecondsBetweenLooks = 0.5;
    private const float BeforeHim = 3.5f, BehindHim = 4.5f;

    /// <summary>So much less of him and others has to be one before the camera goes elsewhere, so much more for each time since he stands, and so much less it is worth for each metre.</summary>
    private const float WorthIt = 0.35f, ForChange = 0.3f, ForMetre = 0.12f;

    private readonly List<PersonFigure> _about = [];
    private double _nextLook;
    private float _clearest;
    private int _changes;

    /// <summary>How often it has gone over to the other shoulder since he stands. Where a post pushes it back from there it would go on swaying for ever.</summary>
    private const int MostTimes = 2;

    private float _sideBefore;
    private int _timesOver;

    /// <summary>Somebody has to stand so far on the other side, or houses to push it there, before it changes the shoulder.</summary>
    private const float OtherSide = 0.3f;

    /// <summary>Over which shoulder it looks, and how far past it, depends on where there is something to be seen; nobody notices how it goes over.</summary>
    private void StandBeside()
    {
        const float Least = 0.001f;
        if (_currentMode != CameraMode.ThirdPerson || IsTransitioning || !_player.IsAlive() || _look == null || _look.RestsFor > restsStillAfter)
        {
            return;
        }

        bool rests = _look.RestsFor > restsAfter;
        float goal = rests ? Clearest(_player, _look.GetYaw()) : _baseShoulderOffset.X;
        (_clearest, _changes) = rests ? (goal, _changes) : (_baseShoulderOffset.X, 0);
        _timesOver = !rests ? 0 : MathF.Sign(_shoulder) != _sideBefore ? _timesOver + 1 : _timesOver;
        _sideBefore = MathF.Sign(_shoulder);
        if (!_player.IsRiding && Faced(_player) is { } place)
        {
            Quaternion level = Maths.Turn(-_look.GetYaw());
            Vector3 way = Vector3.Transform(place - _player.Transform.Position, level), pushed = Vector3.Transform(thirdPersonFollow!.Shift, level);
            float side = (way.X + pushed.X) * _sideBefore < -OtherSide ? -_sideBefore : _sideBefore;
            goal = side * MathF.Max(MathF.Abs(goal), PastHim(way.X * side, way.Z));
        }

        goal = _timesOver < MostTimes ? goal : _sideBefore * MathF.Abs(goal);

        if (MathF.Abs(_shoulder - goal) > Least)
        {
            _shoulder = Maths.SmoothDamp(_shoulder, goal, ref _shoulderVelocity, restTime, Time.FrameTime);
            thirdPersonFollow!.ShoulderOffset = ExplorationShoulderOffset;
        }
    }

    /// <summary>Beside whom he stands, or who has stopped behind him, is seen apart from him: nobody has two heads. Friends see to that themselves.</summary>
    private float Clearest(PlayerManager player, float yaw)
    {
        if (Time.Now < _nextLook || player.IsRiding || IsInRoom)
        {
            return _clearest;
        }

        _nextLook = Time.Now + SecondsBetweenLooks;
        _about.Clear();
        World.FindAll(_about);
        Quaternion level = Maths.Turn(-yaw);
        for (int i = _about.Count - 1; i >= 0; i--)
        {
            if (!StandsAbout(_about[i]))
            {
                _about.RemoveAt(i);
            }
        }

        float best = _clearest, least = Clump(best) - WorthIt - ForChange * _changes;
        for (int side = -1; side <= 1 && least > 0f; side += 2)
        {
            foreach (float aside in (ReadOnlySpan<float>)[0.85f, 1.25f, 1.7f, 2.1f])
            {
                float fault = Clump(side * aside) + ForMetre * MathF.Abs(side * aside - _clearest);
                (best, least) = fault < least ? (side * aside, fault) : (best, least);
            }
        }

        _changes += best == _clearest ? 0 : 1;
        return best;

        Vector3 PlaceOf(PersonFigure other) => Vector3.Transform(other.Transform.Position - player.Transform.Position, level);

        bool StandsAbout(PersonFigure other) => PlaceOf(other) is { Z: > -BeforeHim and < BehindHim } at && MathF.Abs(at.X) < BehindHim && MathF.Abs(at.Y) < 1f
            && other is { IsInParts: false, IsShell: false, IsActiveAndEnabled: true } && other.GetAbove<CharacterBody>(true)?.Object.Layer != Layers.Ally && other.GetAbove<PlayerManager>(true) != player;

        // How much of them is one with him in the picture, from so far beside him.
        float Clump(float aside)
        {
            float clump = 0f, distance = ExplorationDistance;
            foreach (PersonFigure other in _about)
            {
                Vector3 at = PlaceOf(other);
                float gap = MathF.Abs((at.X - aside) / (distance + at.Z) + aside / distance), both = HalfWidth / distance + HalfWidth / (distance + at.Z);
                clump += MathF.Max(0f, 1f - gap / both);
            }

            return clump;
        }
    }

    /// <summary>How far beside the player the camera sees past him whoever stands so far on that side of him and so far ahead.</summary>
    private float PastHim(float beside, float ahead)
    {
        // Whoever runs up to somebody is there in a second.
        const float SoonAhead = 2f;
        float distance = ExplorationDistance, soon = MathF.Min(ahead, SoonAhead);
        return ahead <= 0f ? 0f : MathF.Min(MostBeside * distance, (HalfWidth * (2f * distance + soon) - beside * distance) / soon);
    }

    /// <summary>Somebody or something right before him that the key is for.</summary>
    private Vector3? Faced(PlayerManager player) =>
        _placesInReach.Offered is { interactionType: not InteractionType.TELEPORT } place && Maths.Level(place.LookedAt - player.Transform.Position).Length() is > PlacesInReach.Within and < WithinReach ? place.LookedAt : null;
}
