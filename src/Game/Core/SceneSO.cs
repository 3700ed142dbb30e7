using Corvane.Engine.Content;
using Corvane.Engine.Sound;

namespace Corvane.Game.Core;

/// <summary>A place that can be played in: which scene it is, where one arrives, what plays there.</summary>
public sealed class SceneSO : Asset
{
    public string sceneName = "";
    public SpawnArea sceneArea;
    public bool allowsMotorcycle;
    public string sceneDesc = "";

    /// <summary>The music that plays here; nothing for silence.</summary>
    public SoundClip? sceneBGM;

    /// <summary>How long a room answers to a sound, and how loud; nothing under the sky.</summary>
    public float echoSeconds, echoShare;

    /// <summary>How many doors lie between a room and the street.</summary>
    public int doorsToStreet = 1;

    /// <summary>Where one can arrive; the first is the default.</summary>
    public SpawnPosition[] spawnPos = [];

    public bool IsMainMenu => sceneArea == SpawnArea.MAIN_MENU;

    public static bool IsSame(SceneSO? a, SceneSO? b) =>
        ReferenceEquals(a, b) || (a != null && b != null && a.sceneName.Length > 0 && a.sceneName == b.sceneName);
}
