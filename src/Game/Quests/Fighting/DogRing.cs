using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Quests.Animals;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Fighting;

/// <summary>
/// A fight among dogs: whoever calls them has them at his feet for a while, and nobody strikes across a dog. Then they have to be
/// left in peace before they come again. Calls: when=dogs_arrive, and dogs_again.
/// </summary>
public sealed class DogRing : StepPart
{
    private const float BetweenLooks = 0.25f;

    /// <summary>How many come from how far, and how long they stay.</summary>
    public int dogs = 6;
    public float hears = 30f;
    public float stay = 5f;

    /// <summary>So near to the player nobody strikes meanwhile; and so long it takes until they come again.</summary>
    public float within = 3f;
    public float again = 20f;

    /// <summary>What somebody does who would step on a tail.</summary>
    public ClipTransition? minds;

    public string prompt = "WORK_CALL";
    public string sound = "Whistle";

    [Inject] private EnemyAIManager _enemies = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private AudioManager _audio = null!;

    private readonly List<Dog> _all = [];
    private double _calledAt = double.NegativeInfinity, _lookedAt;

    /// <summary>How often they have come.</summary>
    public int Times { get; private set; }

    internal override bool ServesFighters => true;

    internal override bool IsOffered => _fights.IsCombatModeEnabled && !_fights.IsInCombatIntro && Time.Now - _calledAt > again;

    internal override bool HasKey => true;

    internal override bool OnKey()
    {
        if (!IsOffered || Player is not { } player)
        {
            return false;
        }

        _calledAt = Time.Now;
        _audio.PlaySFXAtPosition(sound, player.Transform.Position);
        _all.Clear();
        World.FindAll(_all);
        _all.Sort((one, other) => Away(one).CompareTo(Away(other)));
        for (int i = 0; i < Math.Min(dogs, _all.Count) && Away(_all[i]) < hears; i++)
        {
            _all[i].Come(stay);
        }

        if (Times++ == 0 || !Say("dogs_again"))
        {
            Say("dogs_arrive");
        }

        return true;

        float Away(Dog dog) => Vector3.Distance(dog.Transform.Position, player.Transform.Position);
    }

    protected override void OnStart() => Thing.Offer(prompt);

    protected override void OnFrame()
    {
        base.OnFrame();
        double left = _calledAt + stay - Time.Now;
        if (left <= 0.0 || Time.Now - _lookedAt < BetweenLooks || Player is not { } player)
        {
            return;
        }

        _lookedAt = Time.Now;
        IReadOnlyList<EnemyAI> enemies = _enemies.GetActiveEnemies();
        for (int i = 0; i < enemies.Count; i++)
        {
            if (enemies[i] is { HasTruce: false } enemy && Vector3.Distance(enemy.Transform.Position, player.Transform.Position) < within)
            {
                enemy.KeepTruce(minds?.Clip, (float)Math.Min(left, minds?.Clip?.Length ?? left), isSpared: false);
            }
        }
    }
}
