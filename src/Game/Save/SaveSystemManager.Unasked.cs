using Corvane.Engine;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Save;

/// <summary>Saves by itself, so that nobody loses more than a moment when the program ends without warning.</summary>
public sealed partial class SaveSystemManager
{
    /// <summary>After so many seconds of play the next quiet moment is used; before a talk, which can't be saved in its middle, sooner.</summary>
    private const double LongestUnsaved = 25.0, UnsavedBeforeTalk = 0.5;

    [Inject] private DialogueNotices _talk = null!;
    [Inject] private ICombatModeService _fights = null!;

    private bool _isSaveDue;

    /// <summary>How many seconds of play a crash would cost now.</summary>
    public double UnsavedSeconds { get; private set; }

    /// <summary>Something is done that nobody wants to do again. What happens in the same frame belongs to it.</summary>
    public void SaveSoon() => _isSaveDue = true;

    private void SaveUnasked()
    {
        UnsavedSeconds += Time.FrameTime;
        bool isQuiet = !_game.IsLoading && _talk.Running == null && !_fights.IsCombatModeEnabled;
        if ((_isSaveDue || (isQuiet && UnsavedSeconds > LongestUnsaved && !_isUnwritten[_liveSlot])) && !_isLoading && !IsSavingDisabled)
        {
            SaveGame(_liveSlot);
        }
    }

    private void SaveBeforeTalk() => _isSaveDue |= _liveSlot != NoSlot && UnsavedSeconds > UnsavedBeforeTalk && !_fights.IsCombatModeEnabled;
}
