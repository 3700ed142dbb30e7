namespace Corvane.Game.Kit.Tutorial;

/// <summary>How a step goes on. A tap always does it.</summary>
public enum TutorialStepAction
{
    None = 0,
    WaitForClick = 1,

    /// <summary>After a while also by itself.</summary>
    AutoProceed = 2,
    WaitForButton = 3,
}
