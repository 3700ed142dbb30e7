using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Town.Crowd;

/// <content>Friends who walk together: one leads, the others keep beside him and do what he does.</content>
public sealed partial class AmbientNPC
{
    public const float Beside = 0.78f;

    /// <summary>Where there is no room beside him a friend walks so far behind.</summary>
    private const float InSingleFile = 0.95f, LeastRoom = 0.55f;

    private const float FastestStep = 1.45f, SlowestCompany = 0.6f, Eagerness = 0.9f;

    /// <summary>From here on they have lost each other.</summary>
    private const float OutOfCall = 9f;

    private const double SecondsOfLook = 3.0;

    private readonly List<AmbientNPC> _company = new(2);

    /// <summary>Whom he walks with; nothing for who leads or walks alone.</summary>
    public AmbientNPC? Leader { get; private set; }

    public bool HasCompany => Leader != null || _company.Count > 0;

    /// <summary>Makes a walker, just spawned on the same path, one who goes along.</summary>
    public void Join(AmbientNPC leader, int side)
    {
        Leader = leader;
        leader._company.Add(this);
        (_walkSpeed, _lane) = (leader._walkSpeed, leader._lane + side * Beside);
        Follow(leader);
    }

    public bool IsWith(AmbientNPC other) => HasCompany && (Leader ?? this) == (other.Leader ?? other);

    private void PartWays()
    {
        Leader?._company.Remove(this);
        Leader = null;
        foreach (AmbientNPC friend in _company)
        {
            friend.Leader = null;
        }

        _company.Clear();
    }

    /// <summary>Goes where the other one goes, stops when he stops, and turns when he turns.</summary>
    private void GoAlong(AmbientNPC leader)
    {
        if (leader.CurrentState != AmbientNPCState.Walking || Vector3.DistanceSquared(leader.Transform.Position, Transform.Position) > OutOfCall * OutOfCall)
        {
            PartWays();
        }
        else if (leader._next >= 0 && (leader._next != _next || leader._isForward != _isForward))
        {
            Follow(leader);
        }
        else if (leader._next < 0 && _next >= 0 && Lag(leader) <= 0f)
        {
            _agent!.ResetPath();
            _next = -1;
        }
    }

    private void Follow(AmbientNPC leader)
    {
        (_reached, _isForward) = (leader._reached, leader._isForward);
        StartLeg();
    }

    /// <summary>His share of speed that brings him to the other one's side.</summary>
    private float PaceBeside(AmbientNPC leader) => Math.Clamp(1f + Lag(leader) * Eagerness, SlowestCompany, FastestStep);

    /// <summary>How far he is behind where he wants to be.</summary>
    private float Lag(AmbientNPC leader)
    {
        Vector3 between = leader.Transform.Position - Transform.Position, forward = leader.Transform.Forward;
        float ahead = Vector3.Dot(between, forward);
        bool hasRoom = Maths.Level(between - forward * ahead).LengthSquared() > LeastRoom * LeastRoom;
        return hasRoom ? ahead : ahead - InSingleFile;
    }

    /// <summary>Every other moment they look at each other.</summary>
    private Transform? FriendToLookAt => CurrentState == AmbientNPCState.Walking && HasCompany && ((long)(Time.Now / SecondsOfLook) + Id) % 2 == 0
        ? (Leader ?? _company[0]).Transform
        : null;
}
