using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Save;
using Corvane.Game.Things;

namespace Corvane.Game.Quests.World;

/// <summary>
/// What the player carries for a quest: taken from where it stands, seen while he walks, given to whoever wants it. Saved
/// with the game, so no door and no break takes it out of his hands.
/// </summary>
public sealed partial class Hands : IDisposable
{
    private const string GivenFlag = "given_", HoldsOne = "gesture_hold", HoldsWithBoth = "gesture_read", HoldsOut = "gesture_serve";
    private const float FadeSeconds = 0.25f, Aside = 0.55f, Thin = 0.03f, PutsAway = 0.5f;

    /// <summary>So long the kite stays over whoever has just said what he wants: one has to see who it was.</summary>
    private const double Speaks = 2.0;

    /// <summary>As those who hold things in talks do.</summary>
    private const int HookOrder = 5;

    private readonly Host _host;
    private readonly SaveSystemManager _saves;
    private readonly QuestManager _quests;
    private readonly IPlayerService _players;
    private readonly ICombatModeService _fights;
    private readonly DialogueNotices _notices;
    private readonly GameManager _game;
    private readonly AudioManager _audio;
    private readonly Routine _watch;

    /// <summary>Who has said what he wants, and when. What the same people have said on another occasion is no order.</summary>
    private readonly Dictionary<AdditionalQuestSpawn, double> _heard = [];
    private readonly Action<BodyGoals> _bringHands;

    private AdditionalQuestSpawn? _next;
    private string _questId = "", _thing = "", _own = "";
    private Vector3 _ownAt;
    private HeldThing? _held;
    private ClipPlayer? _holder;
    private string _shown = "";

    /// <summary>What stands at his feet while he has his fists up.</summary>
    private SceneObject? _putDown;

    public Hands(Host host, SaveSystemManager saves, QuestManager quests, IPlayerService players, ICombatModeService fights, DialogueNotices talks, GameManager game, AudioManager audio)
    {
        (_host, _saves, _quests, _players, _fights, _notices, _game, _audio) = (host, saves, quests, players, fights, talks, game, audio);
        _bringHands = goals => _held?.BringHands(goals);
        _watch = host.Routines.Run(null, Watch());
        saves.OnReloadFromSave += Remember;
        quests.OnProgressReset += BeginAgain;
    }

    /// <summary>What stands there to be taken. Of several within reach the nearest is meant.</summary>
    internal List<QuestThing> Offered { get; } = [];

    /// <summary>What he has in his hands; nothing for nothing.</summary>
    public string Thing => _thing;

    public bool Has(string questId, string thing) => thing.Length > 0 && _thing == thing && _questId == questId;

    public bool IsFor(string questId) => _thing.Length > 0 && _questId == questId;

    /// <summary>Whether somebody has got it from him already.</summary>
    public bool WasGiven(string questId, string thing) => _saves.GetGameFlag(FlagOf(questId, thing));

    /// <summary>What he held before stands where it stood.</summary>
    public void Take(string questId, string thing) => Hold(questId, thing);

    /// <summary>Remembers of something that its step counts, whichever of them it is.</summary>
    internal void Count(string questId, AdditionalQuestSpawn spawn) => _saves.SetGameFlag(FlagOf(questId, spawn.call), true);

    internal bool WasCounted(string questId, AdditionalQuestSpawn spawn) => spawn.isOneOfMany && WasGiven(questId, spawn.call);

    /// <summary>Something of his own, which is no quest's: he holds it out until he is moved.</summary>
    public void HoldOut(string thing) => (_own, _ownAt) = (thing, _players.PlayerTransform?.Position ?? default);

    public void Give()
    {
        _saves.SetGameFlag(FlagOf(_questId, _thing), true);
        Hold("", "");
    }

    /// <summary>Another day brings the same quest anew, and all its things are there again.</summary>
    internal static void Forget(SaveSystemManager saves, RuntimeQuest quest)
    {
        foreach (AdditionalQuestSpawn spawn in quest.additionalSpawns)
        {
            foreach (string thing in (ReadOnlySpan<string>)[spawn.gives, spawn.wants, spawn.isOneOfMany ? spawn.call : ""])
            {
                if (thing.Length > 0 && saves.GetGameFlag(FlagOf(quest.questId, thing)))
                {
                    saves.SetGameFlag(FlagOf(quest.questId, thing), false);
                }
            }
        }
    }

    /// <summary>Somebody has said what he wants.</summary>
    public void Hear(string questId, AdditionalQuestSpawn said)
    {
        _heard.TryAdd(said, _host.Time.Now);
        if (_quests.GetQuest(questId) is { status: QuestStatus.Active } quest && quest.GetObjective(said.tiedToObjectiveId) is { } step)
        {
            int heard = quest.additionalSpawns.Count(spawn => IsTaker(spawn, step) && (WasHeard(spawn) || WasGiven(questId, spawn.wants)));
            if (heard > step.Heard)
            {
                _quests.OnWishHeard(questId, step.objectiveId, heard);
            }
        }
    }

    public bool WasHeard(AdditionalQuestSpawn whose) => _heard.ContainsKey(whose);

    private static bool IsTaker(AdditionalQuestSpawn spawn, QuestObjective step) => spawn.tiedToObjectiveId == step.objectiveId && spawn.IsGoal && spawn.wants.Length > 0 && !spawn.IsToTake;

    /// <summary>Whether one still has to hear what he wants, or is just hearing it. Who speaks only to those who carry something waits for them.</summary>
    private bool IsToBeHeard(AdditionalQuestSpawn spawn) => spawn is { person.Length: > 0, needs.Length: 0 } && !(_heard.TryGetValue(spawn, out double since) && _host.Time.Now - since >= Speaks);

    /// <summary>
    /// Where a step of carrying goes on. What is to be fetched is always shown, of several things the nearest, which the key would take;
    /// first whoever hasn't said yet what he wants, where the step begins with that or he is the only one who wants anything, unless an
    /// earlier step has given it to the player for him already. With something in his hands it is whoever wants it.
    /// </summary>
    /// <param name="away">How far somebody is. The nearest comes first, and stays it until he has spoken.</param>
    public AdditionalQuestSpawn? GoalOf(RuntimeQuest quest, QuestObjective step, Func<AdditionalQuestSpawn, float> away)
    {
        bool isCarrying = false;
        int takers = 0;
        AdditionalQuestSpawn? taker = null, thing = null, silent = null;
        foreach (AdditionalQuestSpawn spawn in quest.additionalSpawns)
        {
            if (spawn.tiedToObjectiveId != step.objectiveId || !spawn.IsGoal)
            {
                continue;
            }

            if (spawn.IsToTake)
            {
                isCarrying |= Has(quest.questId, spawn.gives);
                thing = WasGiven(quest.questId, spawn.gives) || (thing != null && away(thing) <= away(spawn)) ? thing : spawn;
            }
            else if (spawn.wants.Length > 0)
            {
                takers++;
                if (!WasGiven(quest.questId, spawn.wants))
                {
                    taker ??= Has(quest.questId, spawn.wants) ? spawn : null;
                    silent = !IsToBeHeard(spawn) || silent == _next && silent != null ? silent : spawn == _next || silent == null || away(spawn) < away(silent) ? spawn : silent;
                }
            }
        }

        _next = silent;
        silent = (takers == 1 && !IsKnown(quest, thing)) || (step.IsAsking && !_isToldWhose) ? silent : null;

        return isCarrying ? silent ?? taker : thing == null ? null : silent ?? thing;
    }

    /// <summary>Whether another step gives the same thing: then he has had it in his hands, and knows for whom it is.</summary>
    private static bool IsKnown(RuntimeQuest quest, AdditionalQuestSpawn? thing)
    {
        foreach (AdditionalQuestSpawn other in quest.additionalSpawns)
        {
            if (thing != null && other.gives == thing.gives && other.tiedToObjectiveId != thing.tiedToObjectiveId)
            {
                return true;
            }
        }

        return false;
    }

    public void Dispose()
    {
        _watch.Stop();
        _saves.OnReloadFromSave -= Remember;
        _quests.OnProgressReset -= BeginAgain;
    }

    private static string FlagOf(string questId, string thing) => $"{GivenFlag}{questId}_{thing}";

    private void Hold(string questId, string thing)
    {
        (_questId, _thing, _takenAt) = (questId, thing, _host.Time.Now);
        if (_saves.GetSaveData()?.Quests is { } record)
        {
            (record.heldThingQuestId, record.heldThing) = (questId, thing);
        }

        ForgetWhose();
        Fill(1f);
    }

    private void Remember()
    {
        _heard.Clear();
        (_questId, _thing) = _saves.GetSaveData()?.Quests is { heldThing.Length: > 0 } record ? (record.heldThingQuestId, record.heldThing) : ("", "");
        ForgetWhose();
        Fill(_saves.LeftInHands);
    }

    /// <summary>Whoever has to fight again needs the things of that fight again. Everything else is done, and what he holds he keeps.</summary>
    private void BeginAgain()
    {
        foreach (RuntimeQuest quest in _quests.GetActiveQuests())
        {
            foreach (AdditionalQuestSpawn spawn in quest.additionalSpawns)
            {
                if (quest.GetObjective(spawn.tiedToObjectiveId) is { isCompleted: false, IsFight: true } && (spawn.wants.Length > 0 || spawn.isOneOfMany))
                {
                    _saves.SetGameFlag(FlagOf(quest.questId, spawn.wants.Length > 0 ? spawn.wants : spawn.call), false);
                }
            }
        }
    }

    private IEnumerator Watch()
    {
        while (true)
        {
            yield return null;
            if (_thing.Length > 0 && !_game.IsLoading && _quests.GetQuest(_questId) is { } quest && (quest.status == QuestStatus.Completed || HasMissedIt(quest)))
            {
                Hold("", "");
            }

            Show();
            Spill();
        }
    }

    /// <summary>Whether all those who wanted it have stopped waiting for it: nobody carries it about for ever.</summary>
    private bool HasMissedIt(RuntimeQuest quest)
    {
        bool hadTaker = false;
        foreach (AdditionalQuestSpawn spawn in quest.additionalSpawns)
        {
            if (spawn.wants == _thing)
            {
                if (quest.GetObjective(spawn.tiedToObjectiveId) is not { isCompleted: true })
                {
                    return false;
                }

                hadTaker = true;
            }
        }

        return hadTaker && _notices.Running == null;
    }

    /// <summary>Nothing vanishes out of his hands: it stands beside him until he takes it up again.</summary>
    private void PutDown(string thing)
    {
        _putDown?.Destroy();
        _putDown = null;
        if (thing.Length > 0 && _host.Services.Resolve<HandThings>() is { } things && things.Has(thing) && _players.PlayerTransform is { } player)
        {
            _putDown = _host.World.Create(thing, scene: player.Object.Scene);
            MeshRenderer shape = _putDown.Add<MeshRenderer>();
            shape.Meshes = [things.MeshOf(thing)];

            // Paper lies, everything else stands.
            bool lies = shape.LocalBounds.Size.Z < Thin;
            _putDown.Transform.Place(player.Position + player.Right * Aside - Vector3.UnitY * (lies ? -Thin : shape.LocalBounds.Min.Y), lies ? Maths.Turn(player.Yaw, 90f) : Quaternion.Identity);
        }
    }

    /// <summary>In a fight he needs his fists, and in a talk the story says what he holds.</summary>
    private void Show()
    {
        ClipPlayer? body = _players.PlayerManager?.Animator?.Playback;
        if (_own.Length > 0 && (_players.PlayerTransform is not { } player || Vector3.Distance(player.Position, _ownAt) > PutsAway))
        {
            _own = "";
        }

        string thing = _fights.IsCombatModeEnabled || _notices.Running != null ? "" : _thing.Length > 0 ? _thing : _own;
        if (thing == _shown && body == _holder && (thing.Length == 0 || _held is { IsDestroyed: false }))
        {
            return;
        }

        if (_holder is { IsDestroyed: false } last)
        {
            _held?.Object.Destroy();
            last.RemoveHook(_bringHands);
            last.Layers[ClipPlayer.BearingLayer].FadeTo(0f, FadeSeconds);
        }

        (_shown, _holder) = (thing, body);
        PutDown(thing.Length == 0 && _notices.Running == null && body != null ? _thing : "");
        _held = thing.Length == 0 || body == null ? null : HeldThing.Give(body, thing);
        if (_held is { IsLow: false } held && _host.Animation.Clips.Find(_thing.Length == 0 ? HoldsOut : held.NeedsBothHands ? HoldsWithBoth : HoldsOne) is { } pose)
        {
            held.InBothHands = held.NeedsBothHands;
            body!.Layers[ClipPlayer.BearingLayer].Parts = held.NeedsBothHands ? BodyParts.Arms : BodyParts.RightArm;
            body.Play(pose, FadeSeconds, ClipPlayer.BearingLayer);
            body.AddHook(_bringHands, HookOrder);
        }
    }
}
