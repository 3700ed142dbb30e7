using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.UI.Display;

/// <summary>Where a street falls silent the display goes out with its lamps, all but the way and what it is for. In the silence after a last scene that goes, too. A fight brings it back.</summary>
public sealed class QuietDisplay : Component
{
    /// <summary>How much silence hides it wholly.</summary>
    private const float Whole = 0.7f;

    public List<Group> panels = [];

    [Inject] private TownLamps _lamps = null!;
    [Inject] private CombatModeRegistry _fights = null!;
    [Inject] private DialogueNotices _notices = null!;

    private float _shown = 1f;

    protected override void OnLateFrame()
    {
        float shown = _fights.IsCombatModeEnabled ? 1f : _notices.IsSilenceKept ? 0f : Maths.Clamp01(1f - _lamps.Hush / Whole);
        if ((shown == 1f && _shown == 1f) || Get<UIManager>() is { IsHudHidden: true })
        {
            return;
        }

        _shown = shown;
        foreach (Group panel in panels)
        {
            panel.Alpha = shown;
        }
    }
}
