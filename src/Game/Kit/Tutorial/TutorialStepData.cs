using System.Numerics;
using Corvane.Engine.Content;

namespace Corvane.Game.Kit.Tutorial;

/// <summary>One thing that is shown, and what is said about it.</summary>
public sealed class TutorialStepData
{
    [TextKey("Tutorial")] public string titleKey = "";
    [TextKey("Tutorial")] public string descriptionKey = "";
    public TutorialStepAction stepAction;
    public TextContainerPosition textPosition;

    /// <summary>From the edge of the bright place outwards, and along it.</summary>
    public Vector2 textOffset = new(0f, 20f);
}
