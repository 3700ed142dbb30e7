using Corvane.Engine;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Save;

/// <summary>Saves by itself, so that nobody loses more than a moment when the program ends without warning.</summary>
public sealed partial class SaveSystemManager
{
    /// <summary>After so many seconds of play the next quiet moment is used; before a talk, in whose middle only the place is kept, sooner.</summary>
    private const double LongestUnsaved = 25.0, UnsavedBeforeTalk = 0.5;

    [Inject] private DialogueNotices _notices = null!;
    [Inject] private ICombatModeService _fights = null!;

    private bool _isSaveDue, _isTalkSaved;

    /// <summary>How many seconds of play a crash would cost now.</summary>
    public double UnsavedSeconds { get; private set; }

    /// <summary>Something is done that nobody wants to do again: it is saved at the end of this frame, with all else that happens in it.</summary>
    public void SaveSoon() => _isSaveDue = true;

    private void SaveUnasked()
    {
        UnsavedSeconds += Time.FrameTime;
        bool isQuiet = !_game.IsLoading && _notices.Running == null && !_fights.IsCombatModeEnabled;
        if ((_isSaveDue || (isQuiet && UnsavedSeconds > LongestUnsaved && !_isUnwritten[_liveSlot])) && !_isLoading && !IsSavingDisabled)
        {
            SaveGame(_liveSlot);
        }
        else if (_isTalkSaved && UnsavedSeconds > LongestUnsaved && _notices.Running is { HasPlace: true } && !_isUnwritten[_liveSlot] && !_isLoading && !IsSavingDisabled)
        {
            KeepPlace();
        }
    }

    /// <summary>Everything else stays as it was when the talk began, and comes about again when it goes on.</summary>
    private void KeepPlace()
    {
        UpdateBookmark(_liveSlot);
        Stamp(_slotSaveData[_liveSlot]);
        UnsavedSeconds = 0.0;
        WriteAtEndOfFrame(_liveSlot);
    }

    private void UpdateBookmark(int slot)
    {
        if (_isTalkSaved && _notices.Running is { HasPlace: true } talk)
        {
            _slotSaveData[slot].GameState.bookmark = talk.MakeBookmark();
        }
    }

    private void SaveBeforeTalk()
    {
        _isTalkSaved = _liveSlot != NoSlot && !_fights.IsCombatModeEnabled;
        _isSaveDue |= _isTalkSaved && UnsavedSeconds > UnsavedBeforeTalk;
    }
}
