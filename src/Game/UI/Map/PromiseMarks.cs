/*
 * While the large map is open, compares the active quests with the marks that stand, and creates,
 * moves or destroys marks to match. _marks keeps one mark for each quest id from look to look.
 * _over starts a look with all those ids, loses the ones still wanted, and what remains is
 * destroyed.
 */
using Corvane.Engine;
using Corvane.Game.Kit;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;
using Corvane.Game.Town;

namespace Corvane.Game.UI.Map;

/// <summary>Marks on the large map where each promise goes on that the player doesn't follow just now: the one that he follows has the kite.</summary>
public sealed class PromiseMarks : Component
{
    private const double BetweenLooks = 1.0;
    private const float Size = 40f;

    [Inject] private MiniMapManager _map = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private QuestWorldSpawner _questWorld = null!;
    [Inject] private TownScenes _town = null!;

    private readonly Dictionary<string, PromiseMark> _marks = [];
    private readonly List<string> _over = [];
    private double _nextLook;

    protected override void OnFrame()
    {
        if (!_map.IsExpanded)
        {
            // Zero makes the first frame after opening look at once, not after the rest of the
            // interval.
            _nextLook = 0.0;
        }
        else if (Time.Now >= _nextLook)
        {
            _nextLook = Time.Now + BetweenLooks;
            MarkAll();
        }
    }

    private void MarkAll()
    {
        _over.AddRange(_marks.Keys);
        foreach (RuntimeQuest quest in _quests.GetActiveQuests())
        {
            // A spot in town is marked where it is, one elsewhere at the door to its scene. If
            // neither gives a place, the quest stays in _over and its old mark goes.
            if (quest.questType == QuestType.Side && quest != _quests.GetPriorityActiveQuest() && _questWorld.PlaceOf(quest) is { } spot
                && (_town.IsInTown(spot.Position) ? spot.Position : _town.DoorTo(spot.Scene)) is { } place)
            {
                _over.Remove(quest.questId);
                if (!_marks.TryGetValue(quest.questId, out PromiseMark? mark))
                {
                    _marks.Add(quest.questId, mark = Mark(quest));
                }

                (mark.Quest, mark.Transform.Position) = (quest, place);
            }
        }

        foreach (string over in _over)
        {
            _marks.Remove(over, out PromiseMark? mark);
            // Never null: the ids in _over were copied from the keys of _marks, and the loop above
            // only adds to those.
            mark!.Object.Destroy();
        }

        _over.Clear();
    }

    /// <summary>
    /// Quest and position are left to MarkAll, which sets them for new and old marks alike.
    /// </summary>
    private PromiseMark Mark(RuntimeQuest quest)
    {
        SceneObject spot = World.Create(quest.questId, Transform);
        PromiseMark mark = spot.Add<PromiseMark>();
        MiniMapObject sign = spot.Add<MiniMapObject>();
        (sign.Icon, sign.IconColor, sign.IconSize, sign.Title, sign.IsOnLargeOnly) = ("star", Palette.Yellow, Size, quest.title, true);
        return mark;
    }
}

/// <summary>Which promise a mark on the map is about.</summary>
public sealed class PromiseMark : Component
{
    public RuntimeQuest Quest { get; set; } = null!;
}
