using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Fighters.Enemies;

/// <content>When all his friends lie there: some run, the others grow brave.</content>
public partial class EnemyAI
{
    private const float LongestFlightSeconds = 3.5f, FlightMetresPerSecond = 4.6f;
    private const float FarthestWallMetres = 14f, BeforeWallMetres = 0.6f, AtWallMetres = 0.5f;

    /// <summary>How much of his patience a brave one has left.</summary>
    private const float BravePatience = 0.4f;

    private bool _isBrave;
    private double _fleesUntil = -999.0;
    private Vector3 _refuge;

    /// <summary>Whether he runs from the player.</summary>
    public bool IsFleeing => Time.Now < _fleesUntil;

    private bool IsTimid => _archetype is { Type: ArchetypeType.Swarm or ArchetypeType.DirtyFighter or ArchetypeType.WeaponThrower or ArchetypeType.Medic or ArchetypeType.FieldCommander };

    /// <summary>So many blows he strikes in a row at most, and takes before he has enough.</summary>
    private int LongestChain => (_archetype?.LongestChain ?? 1) + (_isBrave ? 1 : 0);

    private int Patience => _isBrave ? 1 : _archetype!.PatientBlows;

    /// <summary>All others have fallen.</summary>
    /// <param name="mayBeBrave">Whether he fights on harder than before, if he isn't one who runs.</param>
    internal void StandAlone(bool mayBeBrave)
    {
        if (IsTimid)
        {
            _refuge = FindWall();
            _fleesUntil = Time.Now + LongestFlightSeconds;
            return;
        }

        _isBrave = mayBeBrave;
        _owesRoar = true;
    }

    /// <summary>Runs to the nearest wall, with his back to the player. There he turns round: he has nowhere else to go.</summary>
    internal bool RunsAway()
    {
        if (!IsFleeing)
        {
            return false;
        }

        if (Maths.Level(_refuge - Transform.Position).Length() < AtWallMetres)
        {
            _fleesUntil = Time.Now;
            return false;
        }

        EndPose();
        GoTo(_refuge, FlightMetresPerSecond);
        TurnTo(PlanarVelocity.LengthSquared() > 0.5f ? PlanarVelocity : _refuge - Transform.Position, 720f);
        return true;
    }

    private Vector3 FindWall()
    {
        Vector3 from = Target is { } foe ? Maths.Normalize(Maths.Level(Transform.Position - foe.Position)) : Transform.Forward;
        Vector3 away = Transform.Position + from * (FlightMetresPerSecond * LongestFlightSeconds * 0.5f);
        Vector3 wanted = Host.Navigation.NearestEdge(Transform.Position, FarthestWallMetres, out _, out Vector3 edge, out Vector3 inwards) ? edge + inwards * BeforeWallMetres : away;
        return Host.Navigation.Nearest(wanted, 1.5f, out Vector3 ground) && Host.Navigation.CanReach(Transform.Position, ground) ? ground : Transform.Position;
    }
}
