using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Fighters.Bosses;

/// <content>His own voice: one thing at a time, and nothing while he gives a sign.</content>
public sealed partial class BossAI
{
    private const float GruntBefore = 0.12f;

    /// <summary>What he cries when a blow hurts.</summary>
    public string hurtSFXKey = "";

    /// <summary>His arms go up, and he gets out of the way.</summary>
    public string guardSFXKey = "Cloth";
    public string dodgeSFXKey = "BodyRoll";

    /// <summary>What one hears of him while he waits, every so many seconds.</summary>
    public string idleSFXKey = "";
    public float idleSFXInterval;

    private double _nextIdleSFXTime = double.NaN;
    private bool _hasGrunted = true;

    private protected override void Cry()
    {
        _audio.StopExclusiveSFX(Transform);
        Utter(hurtSFXKey.Length > 0 ? hurtSFXKey : Voice.hurt);
    }

    private void SoundDefence(FighterState state)
    {
        string key = state switch { FighterState.Guarding => guardSFXKey, FighterState.Dodging => dodgeSFXKey, _ => "" };
        if (key.Length > 0)
        {
            _audio.PlaySFXAtPosition(key, Transform.Position);
        }
    }

    private void Speak()
    {
        float seconds = SecondsToContact;
        if (seconds is > 0f and < GruntBefore && !_hasGrunted)
        {
            Utter(attackGruntSFX);
        }

        _hasGrunted = seconds < GruntBefore;
        if (!IsInCombat || idleSFXInterval <= 0f)
        {
            _nextIdleSFXTime = double.NaN;
            return;
        }

        _nextIdleSFXTime = double.IsNaN(_nextIdleSFXTime) ? Time.Now + (idleSFXInterval * 0.5f) : _nextIdleSFXTime;
        if (Time.Now >= _nextIdleSFXTime && CurrentState == State.Circling && !IsBusyAttacking)
        {
            _nextIdleSFXTime = Time.Now + idleSFXInterval;
            Utter(idleSFXKey);
        }
    }

    private void Utter(string key)
    {
        if (key.Length > 0)
        {
            _audio.PlayExclusiveSFXAtPosition(key, Transform.Position, Transform);
        }
    }

    /// <summary>What he wants to be heard.</summary>
    private void PlayVoice(string key)
    {
        if (key.Length > 0)
        {
            _audio.StopExclusiveSFX(Transform);
            _audio.PlaySFXAtPosition(key, Transform.Position, Transform);
        }
    }
}
