/*
 * Keeps thrown projectiles lying on the ground during a fight and lets the player throw them back.
 * While enabled, the part puts Keep into the Keeper slot of LandedThrows; Keep takes a kind and a
 * place, lays a projectile there and enters it in _all. IsOffered and OnKey then both work from
 * Nearest, which picks from that list, and Goal, which picks the enemy. A throw launches the same
 * projectile again, so it stays in _all while it flies and may be picked up once more afterwards.
 * Interruption, the end of the step and disabling all empty the list.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Fighting;

/// <summary>
/// A fight in which nothing that is thrown gets lost: it lies there whole, and the interact key throws it back at whoever is nearest.
/// Calls: when=delivered for what lies there, returned, and returned_again.
/// </summary>
public sealed class ThrowsBack : StepPart
{
    private const float RadiusMetres = 0.1f, HandHeight = 1.4f, ChestHeight = 1.1f;

    /// <summary>The ground is looked for from so far above to so far below.</summary>
    private const float SearchAbove = 1f, SearchDepth = 5f;

    /// <summary>How near the player has to be, from how far somebody is aimed at, and how many lie there at once.</summary>
    public float within = 2.4f;
    /// <summary>
    /// Used twice: Goal takes only enemies nearer than this, and Keep refuses whatever comes down
    /// farther than this from the player.
    /// </summary>
    public float far = 16f;
    /// <summary>
    /// From this count on, Keep reuses the oldest resting thing of the same kind. If none of that
    /// kind can be reused it still makes a copy, so the list can grow past this number.
    /// </summary>
    public int most = 4;

    /// <summary>What it does to whoever it meets.</summary>
    public float damage = 45f;
    public float liesFor = 1.6f;

    public ClipTransition? throws;
    public string prompt = "THROW_BACK";

    [Inject] private LandedThrows _landed = null!;
    [Inject] private EnemyAIManager _enemies = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private AudioManager _audio = null!;

    /// <summary>
    /// Ordered by when each was last laid down, the oldest first; Keep relies on that. It also
    /// holds those in flight and inactive ones waiting for reuse, so its count isn't the number
    /// that can be picked up.
    /// </summary>
    private readonly List<(ThrowProjectileConfig Kind, ThrowProjectile Thing)> _all = [];

    /// <summary>How often he has thrown something back.</summary>
    public int Times { get; private set; }

    /// <summary>What lies nearest to the player, within his reach.</summary>
    public ThrowProjectile? Nearest
    {
        get
        {
            ThrowProjectile? nearest = null;
            float least = within;
            // Without a player the loop doesn't run and the result is null. Since least begins at
            // within and shrinks with each find, a thing at exactly that distance is out of reach,
            // and of two equally near the earlier one stays.
            for (int i = 0; Player is { } player && i < _all.Count; i++)
            {
                if (_all[i].Thing is { IsDestroyed: false, IsFlying: false, Object.IsActive: true } thing && Away(thing, player.Transform) is var away && away < least)
                {
                    (nearest, least) = (thing, away);
                }
            }

            return nearest;
        }
    }

    internal override bool ServesFighters => true;

    /// <summary>
    /// Asks for the same thing and goal as OnKey, so that the key is offered only when there is
    /// both something to throw and somebody to hit.
    /// </summary>
    internal override bool IsOffered => _fights.IsCombatModeEnabled && !_fights.IsInCombatIntro && Nearest != null && Goal() != null;

    internal override bool HasKey => true;

    internal override bool OnKey()
    {
        // Looked up afresh, because the thing or the enemy may be gone since the offer was made;
        // then the press does nothing and returns false.
        if (Player is not { } player || Nearest is not { } thing || Goal() is not { } goal)
        {
            return false;
        }

        // Always finds its entry, as Nearest only returns things out of _all.
        ThrowProjectileConfig kind = _all.Find(one => one.Thing == thing).Kind;
        Vector3 way = Maths.Normalize(Maths.Level(goal.Transform.Position - player.Transform.Position));
        player.Transform.Rotation = Maths.Look(way);
        if (player.Animator?.Playback is { } body)
        {
            Gesture(body, throws, 0.5f);
        }

        _audio.PlaySFXAtPosition(kind.ThrowSFX, player.Transform.Position);
        // The hit direction points from the enemy back to the player, while the knockback pushes
        // the enemy away from him.
        var hit = new HitData
        {
            DamageAmount = damage, HitDirection = -way, KnockbackForce = way * 1.5f, KnockbackDuration = 0.15f, Position = HitPosition.Top, Power = HitPower.Medium,
            OverrideHitSound = "", OverrideHitVFX = "", Attacker = player.Transform, IsUnblockable = true, KnockdownForwardForce = 2f, KnockdownUpwardForce = 1f,
        };
        Vector3 hand = player.Transform.Position + Vector3.UnitY * HandHeight + way * 0.4f;
        // The shift turns the goal's layer number into a mask of that one layer: layer 3 gives 8.
        // The flight starts at the hand, 0.4 in front of the player, and aims at the chest rather
        // than the feet.
        thing.Initialize(kind, hit, 1 << goal.Object.Layer, Layers.Closed, hand, goal.Transform.Position + Vector3.UnitY * ChestHeight, liesFor, true);
        // The first throw says "returned". Later ones try "returned_again" and fall back to
        // "returned" when Say answers false. Times goes up either way.
        if (Times++ == 0 || !Say("returned_again"))
        {
            Say("returned");
        }

        return true;
    }

    protected override void OnStart() => Thing.Offer(prompt);

    protected override void OnEnable()
    {
        base.OnEnable();
        _landed.Keeper = Keep;
    }

    protected override void OnDisable()
    {
        // Given up before the list is emptied, so that nothing new can be laid down by this part
        // after Clear.
        _landed.Keeper = null;
        Clear();
        base.OnDisable();
    }

    private protected override void OnInterrupted() => Clear();

    private protected override void OnEnded() => Clear();

    /// <summary>It lies where it has come down; the oldest one makes room.</summary>
    private bool Keep(ThrowProjectileConfig kind, Vector3 place)
    {
        // The ray starts above the landing place, so that ground is still found when the thing
        // came down slightly inside it. Without ground, nothing is kept.
        if (!Step.IsOpen || Player is not { } player || Vector3.Distance(player.Transform.Position, place) > far
            || !Host.Physics.Ray(place + Vector3.UnitY * SearchAbove, -Vector3.UnitY, SearchDepth, Layers.Ground, out Hit ground))
        {
            return false;
        }

        // Must come before the searches: they read the object of each entry, and destroyed entries
        // would count towards most.
        _all.RemoveAll(static one => one.Thing.IsDestroyed);
        // An inactive one of the same kind is the first choice, since reusing it takes nothing
        // away from the player.
        int free = _all.FindIndex(one => one.Kind == kind && !one.Thing.Object.IsActive);
        free = free < 0 && _all.Count >= most ? _all.FindIndex(one => one.Kind == kind && !one.Thing.IsFlying) : free;
        if (free < 0)
        {
            if (World.Copy(kind.ProjectilePrefab!, null, place, Quaternion.Identity) is var made && made.Get<ThrowProjectile>() is { } thing)
            {
                free = _all.Count;
                _all.Add((kind, thing));
            }
            else
            {
                // A copy of a prefab without a ThrowProjectile is of no use here and mustn't stay
                // behind in the world.
                made.Destroy();
                return false;
            }
        }

        ThrowProjectile lies = _all[free].Thing;
        // Moving it to the end keeps the list in order of age; otherwise the thing just laid down
        // could be the next to make room.
        _all.RemoveAt(free);
        _all.Add((kind, lies));
        // The first angle comes from the landing place, so things lie differently without a random
        // number: X of 0.5 gives 45.
        lies.Transform.Place(ground.Point + Vector3.UnitY * RadiusMetres, Maths.Turn(place.X * 90f, 90f));
        lies.Object.SetActive(true);
        Say("delivered");
        return true;
    }

    /// <summary>Whoever stands nearest, and stands.</summary>
    private EnemyAI? Goal()
    {
        EnemyAI? nearest = null;
        float least = far;
        IReadOnlyList<EnemyAI> enemies = _enemies.GetActiveEnemies();
        for (int i = 0; Player is { } player && i < enemies.Count; i++)
        {
            // Being active isn't enough: an enemy who can't act in the fight or is dead is passed
            // over, even if he is the nearest.
            if (enemies[i].CanPerformCombatActions() && enemies[i].CurrentState != EnemyAI.State.Dead && Away(enemies[i], player.Transform) is var away && away < least)
            {
                (nearest, least) = (enemies[i], away);
            }
        }

        return nearest;
    }

    private static float Away(Component one, Transform other) => Vector3.Distance(one.Transform.Position, other.Position);

    /// <summary>
    /// Destroys those in flight and the inactive ones, too. It may run several times in a row, as
    /// the list is empty afterwards.
    /// </summary>
    private void Clear()
    {
        foreach ((_, ThrowProjectile thing) in _all)
        {
            if (!thing.IsDestroyed)
            {
                thing.Object.Destroy();
            }
        }

        _all.Clear();
    }
}
