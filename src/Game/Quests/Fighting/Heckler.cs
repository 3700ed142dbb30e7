using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Bosses;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;

namespace Corvane.Game.Quests.Fighting;

/// <summary>
/// Somebody in the front row who knows what a leader can't ignore. He cries it when the flag of the question is set that the
/// player has asked him; after each defeat one more of them remembers something.
/// </summary>
public sealed class Heckler : QuestPerson
{
    private const float Hears = 18f;

    /// <summary>How long after a cry, and after the fight's beginning, before the next.</summary>
    public float secondsBetweenCries = 24f;

    /// <summary>Before what he cries, the flag of his question and the leader's clip.</summary>
    public string flagPrefix = "ask_", clipPrefix = "distracted_";

    [Inject] private QuestManager _quests = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private EnemyAIManager _enemies = null!;
    [Inject] private AudioManager _audio = null!;

    private readonly List<Heckler> _row = [];
    private double _criesAt, _rememberedAt = double.NaN;

    private string Cry => Step.Moment;

    /// <summary>Whether he knows what to cry.</summary>
    public bool Knows => _saves.GetGameFlag(flagPrefix + Cry);

    protected override void OnEnable()
    {
        base.OnEnable();
        _quests.OnProgressReset += Remember;
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        _quests.OnProgressReset -= Remember;
    }

    protected override void Remark(float away)
    {
        if (!_fights.IsCombatModeEnabled || !Knows || _fights.IsInCombatIntro)
        {
            _criesAt = Time.Now + secondsBetweenCries * 0.5;
        }
        else if (Time.Now >= _criesAt && Leader() is { } leader && leader.Distract(Host.Animation.ClipOf(clipPrefix + Cry), Transform.Position))
        {
            _criesAt = Time.Now + secondsBetweenCries;
            if (whistle.Length > 0)
            {
                _audio.PlaySFXAtPosition(whistle, Transform.Position, Transform);
            }

            Say();
            Say("_heard");
        }
    }

    private BossAI? Leader()
    {
        foreach (EnemyAI enemy in _enemies.GetActiveEnemies())
        {
            if (enemy is BossAI { IsDead: false } leader && Vector3.Distance(leader.Transform.Position, Transform.Position) < Hears)
            {
                return leader;
            }
        }

        return null;
    }

    private void Remember()
    {
        _row.Clear();
        World.FindAll(_row);
        if (!Knows && !_row.Exists(other => other._rememberedAt == Time.Now))
        {
            _rememberedAt = Time.Now;
            _saves.SetGameFlag(flagPrefix + Cry, true);
        }
    }
}
