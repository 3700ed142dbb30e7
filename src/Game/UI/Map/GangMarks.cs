using Corvane.Engine;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Gangs.Territories;
using Corvane.Game.Kit;
using Corvane.Game.Town;

namespace Corvane.Game.UI.Map;

/// <summary>
/// Puts the mark of each gang onto both maps where somebody of it can be met now, and where the player has looked one up, for as long as
/// the map is open.
/// </summary>
public sealed class GangMarks : Component
{
    private const double BetweenLooks = 1.0;
    private const float Size = 40f, Paler = 0.45f;

    public List<GangProfileSO> gangs = [];

    [Inject] private MiniMapManager _map = null!;
    [Inject] private TownScenes _town = null!;
    [Inject] private GangHangoutManager _hangouts = null!;

    private readonly Dictionary<TownPlaces.Ground, GangMark> _marks = [];
    private double _nextLook;

    /// <summary>What the player has looked up.</summary>
    public TownPlaces.Ground? Sought { get; private set; }

    /// <summary>Opens the map of the town at a place where a gang is to be found, also while nobody is there.</summary>
    public void Show(TownPlaces.Ground ground)
    {
        Sought = ground;
        MarkAll();
        _map.ShowTown();
    }

    protected override void OnFrame()
    {
        if (Sought != null && !_map.IsExpanded)
        {
            (Sought, _nextLook) = (null, 0.0);
        }

        if (Time.Now >= _nextLook)
        {
            MarkAll();
        }
    }

    private void MarkAll()
    {
        _nextLook = Time.Now + BetweenLooks;
        foreach (TownPlaces.Ground ground in _town.Places.gangs)
        {
            bool isShown = ground == Sought || _hangouts.IsAnybodyAt(ground);
            if (isShown && !_marks.ContainsKey(ground))
            {
                Add(ground);
            }
            else if (!isShown && _marks.Remove(ground, out GangMark? mark))
            {
                mark.Object.Destroy();
            }
        }
    }

    private void Add(TownPlaces.Ground ground)
    {
        if (gangs.Find(gang => gang.gangId == ground.gang) is { } gang)
        {
            _marks.Add(ground, Mark(gang, ground));
        }
    }

    private GangMark Mark(GangProfileSO gang, TownPlaces.Ground ground)
    {
        SceneObject spot = World.Create(ground.title, Transform);
        spot.Transform.Position = _hangouts.MiddleOf(ground);
        GangMark mark = spot.Add<GangMark>();
        (mark.Gang, mark.Ground) = (gang, ground);
        MiniMapObject sign = spot.Add<MiniMapObject>();
        (sign.Icon, sign.IconColor, sign.IconSize, sign.Title) = (gang.emblemSprite, Color.Lerp(gang.factionColor, Color.White, Paler), Size, ground.title);
        return mark;
    }
}

/// <summary>Whose mark stands on the map, and for which of its places.</summary>
public sealed class GangMark : Component
{
    public GangProfileSO Gang { get; set; } = null!;

    public TownPlaces.Ground Ground { get; set; } = null!;
}
