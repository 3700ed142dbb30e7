using Corvane.Engine.Content;

namespace Corvane.Game.Kit.Tutorial;

/// <summary>What is shown about one part of the interface, in steps. Each game sees it once.</summary>
public sealed class UITutorialDataSO : Asset
{
    /// <summary>The name under which a saved game remembers it.</summary>
    public string tutorialId = "";

    public List<TutorialStepData> steps = [];

    /// <summary>Room between a control and the dark around it.</summary>
    public float highlightPadding = 10f;
    public float transitionDuration = 0.3f;
    public float autoProceedDelay = 2f;
}
