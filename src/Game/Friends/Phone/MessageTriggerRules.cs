/*
 * Decides from its arguments alone; PhoneMessageService draws the roll, sends and expires.
 */
namespace Corvane.Game.Friends.Phone;

/// <summary>When a friend takes his phone out.</summary>
public static class MessageTriggerRules
{
    /// <summary>
    /// Both limits are inclusive: with 3 absence days, a talk on day 4 allows day 7.
    /// </summary>
    public static bool ShouldSendIdle(int relationshipLevel, int idleMinRelationship, int daysSinceLastTalk, int idleAbsenceDays) =>
        relationshipLevel >= idleMinRelationship && daysSinceLastTalk >= idleAbsenceDays;

    /// <summary>
    /// At 25 percent a roll of 0.24 passes, 0.25 doesn't.
    /// </summary>
    public static bool ShouldSendInvite(int relationshipLevel, int idleMinRelationship, int inviteChancePercent, float roll01) =>
        relationshipLevel >= idleMinRelationship && inviteChancePercent > 0 && roll01 < inviteChancePercent / 100f;

    /// <summary>
    /// With 2 expiry days, day 3's invitation lapses on day 5.
    /// </summary>
    public static bool InviteExpired(int dayReceived, int currentDay, int inviteExpiryDays) => currentDay - dayReceived >= inviteExpiryDays;
}
