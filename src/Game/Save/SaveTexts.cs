namespace Corvane.Game.Save;

/// <summary>The keys of what the player is told about saving, in the table "UI".</summary>
public static class SaveTexts
{
    public const string PartUnreadable = "SAVE_PART_UNREADABLE";
    public const string BackupUnreadable = "SAVE_BACKUP_UNREADABLE";
    public const string Unreadable = "SAVE_UNREADABLE";
    public const string BackupRestored = "SAVE_BACKUP_RESTORED";
    public const string CloudRestored = "SAVE_CLOUD_RESTORED";
    public const string SlotEmpty = "SAVE_SLOT_EMPTY";
    public const string Failed = "SAVE_FAILED";
    public const string ApplyFailed = "SAVE_APPLY_FAILED";
    public const string Disabled = "SAVE_DISABLED";
    public const string DeletedRestart = "SAVE_DELETED_RESTART";
    public const string NotReady = "SAVE_NOT_READY";

    public static readonly IReadOnlyList<string> All =
        [PartUnreadable, BackupUnreadable, Unreadable, BackupRestored, CloudRestored, SlotEmpty, Failed, ApplyFailed, Disabled, DeletedRestart, NotReady];
}
