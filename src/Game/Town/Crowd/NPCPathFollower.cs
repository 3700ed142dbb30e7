using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Player;

namespace Corvane.Game.Town.Crowd;

/// <summary>Somebody who belongs to one part of the town and is always found walking there, on another path each time.</summary>
public sealed class NPCPathFollower : Component
{
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private Sight _sight = null!;

    private AmbientNPC? _walker;
    private FigurantPool? _crowd;

    /// <summary>Who he is, and when he is out.</summary>
    [NotAuthored] public FigurantVariant? Who { get; set; }

    public bool IsActivated { get; private set; }

    internal bool IsOut => Who?.IsOutAt(_time.CurrentTimeOfDay) == true;

    /// <summary>Lets him walk, if there is room for one more and a start near the player that nobody sees. Otherwise he may be asked again.</summary>
    public void Activate()
    {
        if (_fights.IsCombatModeEnabled || _walker == null || _crowd is not { HasRoomForRegular: true, config: { } config } || _players.PlayerTransform is not { } player)
        {
            return;
        }

        SpawnChoice choice = default;
        Object.GetAbove<NPCSpawnManager>(true)?.OfferSpawnPoints(player.Position, player.Position, config.figurantMinSpawnDistance, config.figurantMaxSpawnDistance, Vector3.Zero, 0f, ref choice);
        if (choice.Waypoint is { } start && !_crowd.IsSomebodyAt(start.Position, config.walkerSpawnSeparation) && !_sight.Sees(start.Position))
        {
            IsActivated = true;
            Object.SetActive(true);
            _walker.IsOld = Who is { isOld: true };
            _walker.Spawn(start.Position, choice.Path!.waypoints, choice.GoesForward(Host.Chance), config);
            _crowd.Join(_walker);
        }
    }

    public void Deactivate()
    {
        if (IsActivated)
        {
            IsActivated = false;
            _crowd?.Leave(_walker!);
            _walker?.Despawn();
            Object.SetActive(false);
        }
    }

    protected override void OnWake()
    {
        _walker = Get<AmbientNPC>();
        _crowd = World.Find<FigurantPool>();
        Get<PersonFigure>()?.Person = Who?.person ?? "";
    }

    /// <summary>His part of the town has gone.</summary>
    protected override void OnDestroy() => _crowd?.Leave(_walker!);
}
