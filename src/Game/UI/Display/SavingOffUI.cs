using Corvane.Engine;
using Corvane.Game.Save;

namespace Corvane.Game.UI.Display;

/// <summary>Reminds the player as long as nothing is saved.</summary>
public sealed class SavingOffUI : Component
{
    public SceneObject? mark;

    [Inject] private SaveSystemManager _saves = null!;

    protected override void OnFrame()
    {
        if (mark != null && mark.ActiveSelf != _saves.IsSavingDisabled)
        {
            mark.SetActive(_saves.IsSavingDisabled);
        }
    }
}
