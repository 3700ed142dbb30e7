using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Navigation;

namespace Corvane.Game.Fighters;

/// <content>Where he stands: near whoever fights him, else at his own place.</content>
public sealed partial class SparringPartner
{
    private const float FarthestFromHomeMetres = 6f, AtHomeMetres = 0.25f;
    private const float RightMetres = 1.4f, TooCloseMetres = 1.05f;
    private const float BlockedSeconds = 0.4f, RestSeconds = 2f;

    /// <summary>Metres that he leaves to a fight in earnest, and from how far he watches it.</summary>
    private const float FightRoom = 3.5f, EnoughRoom = 4.5f, Watches = 9f;

    /// <summary>While nobody fights.</summary>
    public ClipTransition? rest;
    public ClipTransition? walk;

    /// <summary>His way to the opponent, with both fists up.</summary>
    public ClipTransition? advance;

    /// <summary>Out of an opponent's face.</summary>
    public ClipTransition? retreat;

    private const double SecondsBetweenLooks = 0.5;
    private const float NearMetres = 1.5f, AtCornerMetres = 0.35f;

    private readonly NavigationPath _wayHome = new();
    private double _looksAgainAt;
    private Vector3 _home, _nextHome;
    private float _homeYaw;
    private float _blockedFor;
    private bool _isAdvancing;
    private bool _isRetreating;
    private bool _isMakingRoom;

    private void TurnTo(float yaw) => Transform.Rotation = Maths.Turn(Maths.MoveTowardAngle(Transform.Yaw, yaw, TurnDegreesPerSecond * Time.FrameTime));

    /// <summary>Keeps his distance to an opponent who stays near; true while he walks.</summary>
    private bool KeepDistance(Vector3 opponent, float distance)
    {
        bool isMoving = role != SparringRole.Stand && Maths.Level(opponent - _home).Length() < FarthestFromHomeMetres;
        _isRetreating = isMoving && distance < (_isRetreating ? RightMetres : TooCloseMetres);
        _isAdvancing = isMoving && role != SparringRole.Guard && distance > (_isAdvancing ? RightMetres : ReachMetres);
        return (_isRetreating && Walk(retreat)) || (_isAdvancing && Walk(advance));
    }

    /// <summary>It isn't his fight: he backs off, and watches; false where it is too far away for that.</summary>
    private bool StandsAside(Vector3 toFight)
    {
        float distance = toFight.Length();
        if (distance > Watches)
        {
            return false;
        }

        TurnTo(Maths.Yaw(toFight));
        _isMakingRoom = distance < (_isMakingRoom ? EnoughRoom : FightRoom);
        if (!(_isMakingRoom && Walk(retreat)) && rest?.Motion is { } calm)
        {
            _animationPlayer?.Play(calm, 0.3f);
        }

        return true;
    }

    /// <summary>Goes back to his place, and is fresh again when he gets there.</summary>
    private void Rest()
    {
        _isAdvancing = _isRetreating = false;
        Vector3 way = Maths.Level(_home - Transform.Position);
        if (way.Length() > AtHomeMetres)
        {
            TurnTo(Maths.Yaw(Maths.Level(NextOnWayHome() - Transform.Position)));
            if (Walk(walk))
            {
                return;
            }
        }
        else
        {
            TurnTo(_homeYaw);
            if (CurrentHealth < maxHealth)
            {
                CurrentHealth = maxHealth;
                healthBar?.SetMaxHealth(maxHealth);
            }
        }

        if (rest?.Motion is { } calm)
        {
            _animationPlayer?.Play(calm, 0.3f);
        }
    }

    /// <summary>The next corner on his way round what stands before his place.</summary>
    private Vector3 NextOnWayHome()
    {
        if (Time.Now >= _looksAgainAt)
        {
            (_looksAgainAt, _nextHome) = (Time.Now + SecondsBetweenLooks, _home);
            if (Host.Navigation.Nearest(Transform.Position, NearMetres, out Vector3 start) && Host.Navigation.FindPath(start, _home, _wayHome))
            {
                _nextHome = _wayHome.Corners.FirstOrDefault(corner => Maths.Level(corner - Transform.Position).Length() > AtCornerMetres, _home);
            }
        }

        return _nextHome;
    }

    /// <summary>Walks ahead as the clip does. Whoever finds something in his way waits a little before he tries again.</summary>
    private bool Walk(ClipTransition? steps)
    {
        if (_animationPlayer == null || steps?.Motion is not { } clip || _blockedFor > BlockedSeconds)
        {
            _blockedFor = _blockedFor > BlockedSeconds + RestSeconds ? 0f : _blockedFor + Time.FrameTime;
            return false;
        }

        _blockedFor = _characterController is { TouchedSide: true } ? _blockedFor + Time.FrameTime : 0f;
        CarryBy(_animationPlayer.Play(clip, 0.2f));
        return true;
    }
}
