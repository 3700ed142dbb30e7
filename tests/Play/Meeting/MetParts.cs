using Corvane.Engine;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Interaction;
using Corvane.Game.Kiosk;
using Corvane.Game.Quests;
using Corvane.Game.Talk.Trees;
using Corvane.Game.Things;
using Corvane.Play.Listening;

namespace Corvane.Play.Meeting;

/// <summary>
/// Notes which of everything that content can name really happens while somebody plays: a step that was done, a talk's action that was
/// carried out, a thing that was eaten, an opponent who stood there, a place that offered itself to the key, a sound that was heard, any
/// other part that was there.
/// It is kept in a file, so that several runs add up.
/// </summary>
public sealed class MetParts
{
    private const double BetweenLooks = 0.5;
    private const string Sound = "sound/";

    private readonly Host _host;
    private readonly string _file;
    private readonly SortedSet<string> _met = new(StringComparer.Ordinal);
    private readonly HashSet<ItemSO> _owned = [];
    private readonly List<Type> _waited;
    private readonly HeardNames _sounds;
    private DialogueTree? _talk;
    private double _nextLook;

    public MetParts(Host host, string file)
    {
        (_host, _file) = (host, file);
        _met.UnionWith(File.Exists(file) ? File.ReadAllLines(file) : []);
        _waited = [.. new NamedParts().Types.Where(type => type.IsSubclassOf(typeof(Component)) && !_met.Contains(type.Name))];
        DialogueNotices talks = host.Services.Resolve<DialogueNotices>()!;
        talks.Started += () => _talk = talks.Running;
        talks.Finished += ReadTalk;
        talks.Paused += ReadTalk;
        host.Services.Resolve<QuestManager>()!.OnObjectiveUpdated += NoteStep;
        _sounds = new HeardNames(host.Sound.Mixer);
    }

    /// <summary>How many there are, how many were met in all runs that kept this file, and which were not.</summary>
    public static (int All, int Met, IReadOnlyList<string> Unmet) Tell(string file)
    {
        var named = new NamedParts();
        string[] all = [.. named.Types.Select(static type => type.Name).Concat(named.Steps).Concat(named.Values).Concat(SoundDiary.EffectNames().Select(static name => Sound + name)).Distinct()];
        string[] unmet = [.. all.Except(File.ReadAllLines(file)).Order(StringComparer.Ordinal)];
        return (all.Length, all.Length - unmet.Length, unmet);
    }

    /// <summary>Called after each frame.</summary>
    public void Look()
    {
        if (_host.Time.RealNow < _nextLook)
        {
            return;
        }

        _nextLook = _host.Time.RealNow + BetweenLooks;
        Interactable? offered = _host.Services.Resolve<PlacesInReach>()!.Offered;
        _waited.RemoveAll(type => (type.IsSubclassOf(typeof(Interactable)) ? type.IsInstanceOfType(offered) : _host.World.Find(type) != null) && Note(type.Name));
        foreach (EnemyAI enemy in _host.World.Find<EnemyAIManager>()?.GetActiveEnemies() ?? [])
        {
            Note(enemy.Archetype?.Type.ToString());
        }

        foreach (ActiveBuff buff in _host.World.Find<PlayerStats>()?.ActiveBuffs ?? [])
        {
            Note(buff.Type.ToString());
        }

        _sounds.Look();
        LookAtThings();
        LookAtPresents();
    }

    public void Keep() => File.WriteAllLines(_file, _met.Union(_sounds.All.Select(static name => Sound + name)).Order(StringComparer.Ordinal));

    /// <summary>What he has eaten is gone, and what it does has happened.</summary>
    private void LookAtThings()
    {
        IReadOnlyList<ItemSO> owned = _host.Services.Resolve<InventoryManager>()!.GetOwnedItems();
        foreach (ItemSO thing in _owned.Where(thing => PlayerStats.IsHealEffect(thing.effectType) && !owned.Contains(thing)))
        {
            Note(thing.effectType.ToString());
        }

        _owned.Clear();
        _owned.UnionWith(owned);
    }

    private void LookAtPresents()
    {
        RedeemCodeManager codes = _host.Services.Resolve<RedeemCodeManager>()!;
        foreach (RedeemableReward reward in _host.Assets.Get<RedeemCodes>(RedeemCodes.AssetKey)!.redeemableRewards)
        {
            Note(codes.IsCodeRedeemed(reward.code) ? reward.rewardType.ToString() : null);
        }

        DailyLoginRewardManager presents = _host.Services.Resolve<DailyLoginRewardManager>()!;
        for (int day = 0; day < presents.GetClaimedDays().Count; day++)
        {
            Note(presents.GetClaimedDays()[day] ? presents.GetRewardForDay(day)?.Type.ToString() : null);
        }
    }

    private void ReadTalk()
    {
        foreach (DialogueNode node in _talk?.Nodes ?? [])
        {
            if (node.Status == NodeStatus.Success)
            {
                Note(node.GetType().Name);
                (node as ActionNode)?.tasks.ForEach(task => Note(task.GetType().Name));
            }
        }

        _talk = null;
    }

    private void NoteStep(string quest, string step) =>
        Note(_host.Services.Resolve<QuestManager>()!.GetQuest(quest)?.objectives.Find(one => one.objectiveId == step && one.isCompleted)?.type.ToString());

    private bool Note(string? name) => name != null && (_met.Add(name) || true);
}
