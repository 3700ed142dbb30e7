using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Quests;
using Corvane.Game.Town;

namespace Corvane.Game.Phone.Screens;

/// <summary>The places that the player can be at in no time, once the story has been there.</summary>
public sealed class PhoneMapUI : PhoneApp
{
    public PhoneMapSO? mapData;
    public PhoneController? controller;

    [Inject] private QuestRegistry _quests = null!;
    [Inject] private GameRegistry _game = null!;
    [Inject] private CombatModeRegistry _fights = null!;
    [Inject] private TownScenes _town = null!;

    protected override void Fill()
    {
        foreach (PhoneMapLocation location in mapData?.locations ?? [])
        {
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
        }
    }

    private void Travel(PhoneMapLocation location)
    {
        if (location.scene is not { } scene || _game.IsLoading || _fights.GetCurrentCombatState() != CombatModeState.Normal)
        {
            return;
        }

        // An arrival point may lie in another part of the town than the one that its district is named after.
        string point = scene.spawnPos[Math.Clamp(location.spawnIndex, 0, scene.spawnPos.Length - 1)].ToString();
        string? part = _town.Places.spawns.Find(spawn => spawn.name == point)?.chunk;
        controller?.Close();
        _game.SwitchScene(scene, location.spawnIndex, false, true, part);
    }
}
