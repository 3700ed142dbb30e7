/*
 * Names the texts that the save code shows, so that a key is spelled in one place.
 * SaveSystemManager passes these constants to its dialogs, and its Check goes through the list at
 * the end to tell the content check which texts are needed.
 */
namespace Corvane.Game.Save;

/// <summary>The keys of what the player is told about saving, in the table "UI".</summary>
public static class SaveTexts
{
    public const string PartUnreadable = "SAVE_PART_UNREADABLE";
    public const string BackupUnreadable = "SAVE_BACKUP_UNREADABLE";
    public const string Unreadable = "SAVE_UNREADABLE";
    public const string Busy = "SAVE_BUSY";
    public const string BackupRestored = "SAVE_BACKUP_RESTORED";
    public const string CloudRestored = "SAVE_CLOUD_RESTORED";
    public const string CloudTaken = "SAVE_CLOUD_TAKEN";
    public const string CloudAsks = "SAVE_CLOUD_ASKS";
    public const string SlotEmpty = "SAVE_SLOT_EMPTY";
    public const string Failed = "SAVE_FAILED";
    public const string FailedAtTheEnd = "SAVE_FAILED_AT_THE_END";
    public const string ApplyFailed = "SAVE_APPLY_FAILED";
    public const string Disabled = "SAVE_DISABLED";
    public const string InUse = "SAVE_IN_USE";
    /// <summary>
    /// GuestReason picks this one while another game holds the folder; InUse is the dialog at the
    /// start, which names the folder.
    /// </summary>
    public const string InUseReason = "SAVE_IN_USE_REASON";
    public const string ReadOnly = "SAVE_READ_ONLY";
    public const string ReadOnlyReason = "SAVE_READ_ONLY_REASON";
    public const string NotReady = "SAVE_NOT_READY";

    /// <summary>
    /// Kept by hand: a new constant must be added here too, or Check doesn't ask for its text.
    /// </summary>
    public static readonly IReadOnlyList<string> All =
    [
        PartUnreadable, BackupUnreadable, Unreadable, Busy, BackupRestored, CloudRestored, CloudTaken, CloudAsks, SlotEmpty, Failed, FailedAtTheEnd, ApplyFailed,
        Disabled, InUse, InUseReason, ReadOnly, ReadOnlyReason, NotReady,
    ];
}
