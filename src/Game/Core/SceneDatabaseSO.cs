/*
 * Finds places by name through an index that the first lookup builds from the list; later changes
 * to the list stay unseen until OnLoaded drops the index.
 */
using Corvane.Engine;
using Corvane.Engine.Content;

namespace Corvane.Game.Core;

/// <summary>The catalogue of all places.</summary>
public sealed class SceneDatabaseSO : Asset
{
    public List<SceneSO?> allScenes = [];

    private Dictionary<string, SceneSO>? _sceneLookup;

    public IReadOnlyList<SceneSO?> AllScenes => allScenes;

    /// <summary>
    /// Includes null, unnamed and doubled entries, which a lookup by name can't reach.
    /// </summary>
    public int Count => allScenes.Count;

    /// <summary>Where a doubled name is told; set by whoever holds the catalogue.</summary>
    public Log? Log { get; set; }

    public SceneSO? GetSceneByName(string? sceneName) =>
        string.IsNullOrEmpty(sceneName) ? null : (_sceneLookup ??= BuildLookup()).GetValueOrDefault(sceneName);

    protected override void OnLoaded() => _sceneLookup = null;

    private Dictionary<string, SceneSO> BuildLookup()
    {
        var lookup = new Dictionary<string, SceneSO>(allScenes.Count);
        foreach (SceneSO? scene in allScenes)
        {
            // TryAdd keeps the earlier of two equal names, so list order decides which one is
            // found.
            if (!string.IsNullOrEmpty(scene?.sceneName) && !lookup.TryAdd(scene.sceneName, scene))
            {
                Log?.Warning($"[SceneDatabaseSO] Duplicate scene name found: {scene.sceneName}");
            }
        }

        return lookup;
    }
}
