/*
 * Gives the player and the active allies and enemies a pair of scene objects each while a fight
 * goes on near by: one worn on the head bone, one that rolls on the floor, with one of the two
 * shown at a time. OnFrame makes missing pairs, sets the enemies' helmets by their truce and moves
 * those that are off. Apart from that, a hit on the player can reach Lose, which starts the wait;
 * OnKey or the end of patience ends it through GoOn. IsWaiting links these paths, and TakeOff
 * clears everything once the fight's conditions fail or the part is disabled.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Fighting;

/// <summary>
/// A fight in which everybody wears a helmet. Whoever has a truce has lost his, and fetches it. Now and then a blow sends the player's own
/// rolling: then everybody waits until he has picked it up. Calls: when=yours, on, and late for whoever leaves it lying.
/// </summary>
public sealed class Helmets : StepPart
{
    private const float FightWithinMetres = 25f, ReachMetres = 1.5f;

    /// <summary>Where a helmet comes to rest, from its owner, and after how long.</summary>
    private const float LiesBehindMetres = 2.2f, LiesAsideMetres = 1.3f, RollsForSeconds = 0.9f, RadiusMetres = 0.14f;
    private const float BendsForSeconds = 0.5f, PoliteSeconds = 0.8f;

    /// <summary>Where a helmet sits on the bone of a head.</summary>
    private static readonly Vector3 s_onHead = new(0f, 0.155f, 0.005f);

    /// <summary>As much larger as hair needs.</summary>
    private const float SizeOfHair = 1.22f;

    public string mesh = "props/helmet";

    /// <summary>So many seconds lie between two of the player's, and so long they wait for him.</summary>
    public float every = 18f;
    public float patience = 6f;

    /// <summary>What he gets back while they wait, as a share of his health.</summary>
    public float heals = 0.15f;

    /// <summary>What the others do meanwhile, and what he does to pick it up.</summary>
    public ClipTransition? rests;
    public ClipTransition? picksUp;
    public string prompt = "FETCH_HELMET";

    [Inject] private EnemyAIManager _enemies = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private AudioManager _audio = null!;

    private readonly List<Helmet> _helmets = [];
    private PlayerStats? _stats;
    /// <summary>
    /// _since runs on through the fight, waits included, and GoOn sets it back to zero; _waited
    /// grows only during a wait.
    /// </summary>
    private float _since, _waited;

    /// <summary>Whether the player's own lies on the ground, and everybody waits.</summary>
    public bool IsWaiting { get; private set; }

    /// <summary>Where it lies.</summary>
    public Vector3 Place => Own?.To ?? Transform.Position;

    internal override bool IsOffered => HasKey;

    /// <summary>
    /// Reach is measured to the resting place, not to the rolling mesh, so the key can work before
    /// it has stopped. That place is about 2.56 m from where he stood when he lost it (2.2 back,
    /// 1.3 aside), so he has to walk about a metre.
    /// </summary>
    internal override bool HasKey => IsWaiting && Player is { } player && Vector3.Distance(player.Transform.Position, Place) < ReachMetres;

    internal override bool ServesFighters => true;

    private Helmet? Own => Player is { } player ? HelmetOf(player.Transform) : null;

    internal override bool OnKey()
    {
        if (Player?.Animator?.Playback is { } body)
        {
            Gesture(body, picksUp, BendsForSeconds);
        }

        // The helmet is back on his head at once; the half second becomes the first enemy's truce
        // and covers the bending.
        GoOn(BendsForSeconds, "on");
        return true;
    }

    protected override void OnStart() => Thing.Offer(prompt);

    protected override void OnFrame()
    {
        base.OnFrame();
        bool isOn = Step.IsOpen && _fights.IsCombatModeEnabled && !_fights.IsInCombatIntro && IsPlayerWithin(FightWithinMetres);
        // Comes before the early return, so that the end of a fight passes null and takes Lose off
        // the event.
        Listen(isOn ? Player?.Get<PlayerStats>() : null);
        if (!isOn || Player is not { } player)
        {
            TakeOff();
            return;
        }

        _since += Time.FrameTime;
        PutOn(player.Transform);
        IReadOnlyList<BaseCharacterAI> friends = _enemies.GetActiveAllies();
        for (int i = 0; i < friends.Count; i++)
        {
            // Allies wear one but don't lose it: Turn is called just for enemies and for the
            // player's own.
            PutOn(friends[i].Transform);
        }

        IReadOnlyList<EnemyAI> enemies = _enemies.GetActiveEnemies();
        for (int i = 0; i < enemies.Count; i++)
        {
            EnemyAI enemy = enemies[i];
            Helmet? helmet = PutOn(enemy.Transform);
            // Acts only where truce and helmet disagree, so the roll isn't restarted each frame.
            // It is skipped during the player's wait, or the truce that Lose gives all enemies
            // would take their helmets off too.
            if (helmet != null && !IsWaiting && enemy.HasTruce != helmet.IsOff)
            {
                Turn(helmet, enemy.HasTruce);
            }
        }

        foreach (Helmet helmet in _helmets)
        {
            Roll(helmet);
        }

        if (IsWaiting && (_waited += Time.FrameTime) >= patience)
        {
            GoOn(0f, "late");
        }
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        Listen(null);
        TakeOff();
    }

    /// <summary>
    /// Keeps Lose on one PlayerStats at most. The same stats again change nothing, so a call each
    /// frame adds no second subscription; null only unsubscribes.
    /// </summary>
    private void Listen(PlayerStats? stats)
    {
        if (stats == _stats)
        {
            return;
        }

        if (_stats.IsAlive())
        {
            _stats.WasHit -= Lose;
        }

        _stats = stats;
        if (stats != null)
        {
            stats.WasHit += Lose;
        }
    }

    private void Lose(Transform by)
    {
        if (IsWaiting || _since < every || Own is not { } own)
        {
            return;
        }

        (IsWaiting, _waited) = (true, 0f);
        Turn(own, true);
        // _stats can't be null here: Listen stores it before it subscribes Lose.
        _stats!.Heal(_stats.MaxHealth * heals, false);
        foreach (EnemyAI enemy in _enemies.GetActiveEnemies())
        {
            // The truce is as long as the longest wait, so the enemies hold back until his time is
            // up.
            enemy.KeepTruce(rests?.Clip, patience, true);
        }

        Say("yours");
    }

    /// <summary>
    /// The first enemy holds back for the given time, each further one 0.8 s longer: 0.5, 1.3, 2.1
    /// s after a pick-up, and 0, 0.8, 1.6 s when he is late.
    /// </summary>
    private void GoOn(float after, string moment)
    {
        (IsWaiting, _since) = (false, 0f);
        if (Own is { } own)
        {
            Turn(own, false);
        }

        // One after the other: nobody begins first, and they all know it.
        foreach (EnemyAI enemy in _enemies.GetActiveEnemies())
        {
            enemy.KeepTruce(null, after, false);
            after += PoliteSeconds;
        }

        SayEachOnce(moment);
    }

    /// <summary>
    /// Can be called each frame, since a known owner gets the helmet he has. Without a ClipPlayer
    /// below him nothing is stored, and the next frame tries again.
    /// </summary>
    private Helmet? PutOn(Transform owner)
    {
        if (HelmetOf(owner) is { } known)
        {
            return known;
        }

        if (owner.Object.GetBelow<ClipPlayer>() is not { } body)
        {
            return null;
        }

        // The worn one hangs on the head's socket and moves with it; the rolling one belongs to
        // this part, so it doesn't follow an owner who walks on.
        SceneObject worn = World.Create("Helmet", body.SocketOf(Bone.Head).Transform), rolling = World.Create("Rolling", Transform, active: false);
        worn.Transform.LocalPosition = s_onHead;
        worn.Transform.LocalScale = rolling.Transform.LocalScale = new Vector3(SizeOfHair);
        worn.Add<MeshRenderer>().Meshes = [mesh];
        rolling.Add<MeshRenderer>().Meshes = [mesh];
        var made = new Helmet(owner, worn, rolling);
        _helmets.Add(made);
        return made;
    }

    private Helmet? HelmetOf(Transform owner)
    {
        foreach (Helmet helmet in _helmets)
        {
            if (helmet.Owner == owner)
            {
                return helmet;
            }
        }

        return null;
    }

    private void Turn(Helmet helmet, bool isOff)
    {
        (helmet.IsOff, helmet.Since) = (isOff, 0f);
        helmet.Worn.SetActive(!isOff);
        helmet.Rolling.SetActive(isOff);
        // Start and resting place are fixed at this moment; where the owner goes afterwards
        // doesn't change them.
        helmet.From = helmet.Worn.Transform.Position;
        helmet.To = helmet.Owner.Position + helmet.Owner.Forward * -LiesBehindMetres + helmet.Owner.Right * LiesAsideMetres;
        if (isOff)
        {
            _audio.PlaySFXAtPosition("TrolleyWheel", helmet.From);
        }
    }

    private void Roll(Helmet helmet)
    {
        if (helmet.IsOff)
        {
            helmet.Since += Time.FrameTime;
            // Fast at first, then slower: after 0.45 of 0.9 s, way is 1 - 0.5² = 0.75. The clamp
            // holds it at 1 from then on, so the helmet lies still.
            float way = 1f - MathF.Pow(1f - Maths.Clamp01(helmet.Since / RollsForSeconds), 2f);
            Vector3 place = Vector3.Lerp(helmet.From, helmet.To, way);
            // Height has its own curve, 2 × way², and is down once way passes about 0.71; the rest
            // is rolling on the floor. The spin depends on way too, so it stops with the movement.
            helmet.Rolling.Transform.Place(place with { Y = float.Lerp(helmet.From.Y, helmet.To.Y + RadiusMetres, MathF.Min(1f, way * way * 2f)) }, Quaternion.CreateFromYawPitchRoll(way * 5f, way * 9f, 0f));
        }
    }

    /// <summary>
    /// Also runs on each frame without a fight, which keeps _since at half of every: with 18, the
    /// player can first lose his 9 s into the fight.
    /// </summary>
    private void TakeOff()
    {
        foreach (Helmet helmet in _helmets)
        {
            if (helmet.Worn.IsAlive())
            {
                helmet.Worn.Destroy();
            }

            if (helmet.Rolling.IsAlive())
            {
                helmet.Rolling.Destroy();
            }
        }

        _helmets.Clear();
        (IsWaiting, _since) = (false, every * 0.5f);
    }

    /// <summary>
    /// Since, From and To belong to the last Turn, and Roll uses them only while IsOff.
    /// </summary>
    private sealed class Helmet(Transform owner, SceneObject worn, SceneObject rolling)
    {
        public Transform Owner => owner;

        public SceneObject Worn => worn;

        public SceneObject Rolling => rolling;

        public bool IsOff { get; set; }

        public float Since { get; set; }

        public Vector3 From { get; set; }

        public Vector3 To { get; set; }
    }
}
