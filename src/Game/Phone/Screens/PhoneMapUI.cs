/*
 * Lists the places of mapData, pins them to the picture of the town where it can, and brings the
 * player to the one he chooses. Refresh in the base class calls Fill, which ties each line to
 * Travel. _pins pairs the button of a line with its pin, and OnFrame looks there for the kite's
 * place when the focus changes. Fill and Travel both learn from ArrivalOf where a place lies.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Quests;
using Corvane.Game.Town;
using Corvane.Game.UI.Map;

namespace Corvane.Game.Phone.Screens;

/// <summary>The places that the player can be at in no time, once the story has been there.</summary>
public sealed class PhoneMapUI : PhoneApp
{
    public PhoneMapSO? mapData;
    public PhoneController? controller;
    public Image? townPicture;
    public AssetKey<Template> pinTemplate;

    /// <summary>Flies over the place that has the focus.</summary>
    public Rectangle? kite;

    [Inject] private QuestManager _quests = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private CombatModeRegistry _fights = null!;
    [Inject] private TownScenes _town = null!;
    [Inject] private UserInterface _interface = null!;

    private readonly List<(Button? Button, Rectangle Pin)> _pins = [];
    private Control? _lastFocus;

    protected override void OnFrame()
    {
        if (_interface.Focused == _lastFocus)
        {
            return;
        }

        _lastFocus = _interface.Focused;
        // Find gives an empty pair when the focus is on none of these buttons; the kite then stays
        // as it is.
        if (kite != null && _pins.Find(pin => pin.Button == _lastFocus).Pin is { } chosen)
        {
            kite.Object.SetActive(true);
            kite.AnchorMin = kite.AnchorMax = chosen.AnchorMin;
        }
    }

    protected override void Fill()
    {
        BakedMap? town = World.Find<MiniMapManager>()?.Town;
        if (townPicture != null)
        {
            townPicture.Picture = town?.Picture;
        }

        // The base class destroys only the lines of the list. Without this, each Refresh would lay
        // another set of pins over the last.
        _pins.ForEach(static pin => pin.Pin.Object.Destroy());
        _pins.Clear();
        kite?.Object.SetActive(false);
        // Lets OnFrame take the focused button for a new one and look it up among the new pins.
        _lastFocus = null;
        foreach (PhoneMapLocation location in mapData?.locations ?? [])
        {
            // The scene is checked first, because Add already puts a line into the list.
            if (location.scene is not { } scene || Add(() => Travel(location)) is not { } entry)
            {
                continue;
            }

            bool isLocked = location.requiredQuestId.Length > 0 && !_quests.IsQuestCompleted(location.requiredQuestId);
            string name = location.displayName.Length > 0 ? Host.Texts.Get(location.displayName, fallback: location.displayName) : Host.Texts.Get(scene.sceneName, "Scene Name", fallback: scene.sceneName);
            Write(entry, "Name", isLocked ? $"{name}  <size=80%><color=#F0B429>{Host.Texts.Get("PHONE_MAP_LOCKED")}</color></size>" : $"<sprite name=\"{location.icon}\">  {name}");
            if (isLocked && entry.Get<Button>() is { } button)
            {
                button.LockReason = Host.Texts.Get("PHONE_MAP_LOCKED");
            }

            // Without a map, an arrival point or a template the place keeps its line and only goes
            // without a pin.
            if (town != null && townPicture != null && ArrivalOf(location) is { } arrival && Host.Assets.Get(pinTemplate) is { } template)
            {
                var pin = (Rectangle)World.Copy(template, townPicture.Transform, active: true).Transform;
                pin.AnchorMin = pin.AnchorMax = MinimapUvMath.WorldToNormalized(new Vector2(arrival.position.X, arrival.position.Z), town.Center, town.HalfX, town.HalfZ);
                pin.Object.GetBelow<Label>()?.Text = $"<sprite name=\"{(isLocked ? "lock" : location.icon)}\">";
                _pins.Add((entry.Get<Button>(), pin));
            }
        }
    }

    private void Travel(PhoneMapLocation location)
    {
        // During loading or a fight the choice does nothing, and the phone stays open.
        if (location.scene is not { } scene || _game.IsLoading || _fights.GetCurrentCombatState() != CombatModeState.Normal)
        {
            return;
        }

        controller?.Close();
        _game.SwitchScene(scene, location.spawnIndex, false, true, ArrivalOf(location)?.chunk);
    }

    /// <summary>It may lie in another part of the town than the one that its district is named after.</summary>
    private TownPlaces.Spawn? ArrivalOf(PhoneMapLocation location)
    {
        // Needs a scene; both callers have checked for it.
        SpawnPosition[] points = location.scene!.spawnPos;
        // An index out of range takes the nearest end: with three points, 7 becomes 2 and -1
        // becomes 0. There has to be at least one point, since Clamp throws when its upper bound
        // is -1.
        string point = points[Math.Clamp(location.spawnIndex, 0, points.Length - 1)].ToString();
        return _town.Places.spawns.Find(spawn => spawn.name == point);
    }
}
