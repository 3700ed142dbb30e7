/*
 * Counts the player's hits in a row, shows the count and announces the start of a fight.
 * RegisterHit raises the count and sets an alarm anew; when it runs out, or EndCombo, ShowCombatUI
 * or HideCombatUI is called, ResetCombo puts the count to zero and ShowCombo fades the panel. The
 * banner runs as a routine of its own, which a later word replaces.
 */
using System.Collections;
using System.Globalization;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Attacks;

namespace Corvane.Game.Combat.Mode;

public sealed partial class CombatModeManager
{
    /// <summary>How long the next hit of a chain may take.</summary>
    public const float ComboSeconds = 3f;

    private const string Beginning = "FIGHT_BEGINS";
    private const float BannerSeconds = 1.2f, BannerFade = 0.5f;

    public SceneObject? combatCanvas;

    /// <summary>Shown for a moment when the player takes up a fight himself.</summary>
    public Group? fightImage;
    public Label? fightWord;
    public Label? comboText;

    /// <summary>The counter with everything around it.</summary>
    public Group? comboPanel;

    private int _combo;
    /// <summary>
    /// What the panel was last told to do, so that a fade starts only when the count leaves zero or
    /// returns to it.
    /// </summary>
    private bool _isComboShown;
    private Alarm? _comboReset;
    private Tween? _punch, _showing, _hiding;
    private Routine? _banner;

    public int GetCurrentCombo() => _combo;

    public void RegisterHit()
    {
        _combo++;
        ShowCombo();
        if (comboText != null)
        {
            Play(ref _punch, comboText, static text => text.Transform.PunchScale(0.5f, 0.2f, 1f, 0.5f));
            // Hits 10, 20, 30 and so on shake the number on top of the usual punch.
            if (_combo % 10 == 0)
            {
                comboText.Transform.Shake(8f, 0.5f);
            }
        }

        (_comboReset ??= new Alarm(this, ResetCombo)).Set(ComboSeconds);
    }

    /// <summary>Each movement of the counter is made once and played again.</summary>
    private static void Play<T>(ref Tween? movement, T moved, Func<T, Tween> make)
    {
        // The kept movement belongs to the object of the first call; later calls replay it and do
        // not look at moved.
        if (movement == null)
        {
            movement = make(moved);
        }
        else
        {
            movement.Again();
        }
    }

    public void EndCombo()
    {
        if (_combo > 0)
        {
            _comboReset?.Clear();
            ResetCombo();
        }
    }

    private void ResetCombo()
    {
        _combo = 0;
        ShowCombo();
    }

    private void ShowCombo()
    {
        // While it fades away the counter keeps the length of the chain.
        if (comboText != null && _combo > 0)
        {
            comboText.Text = _combo.ToString(CultureInfo.InvariantCulture);
        }

        // Reads as (_combo > 0) != _isComboShown: the first hit fades the panel in, the second
        // changes nothing here, a reset fades it out.
        if (comboPanel != null && _combo > 0 != _isComboShown)
        {
            _isComboShown = _combo > 0;
            // The opposite fade may still run and would pull at the same alpha.
            Host.Tweens.Kill(comboPanel);
            if (_isComboShown)
            {
                Play(ref _showing, comboPanel, static panel => panel.FadeTo(1f, 0.2f));
            }
            else
            {
                Play(ref _hiding, comboPanel, static panel => panel.FadeTo(0f, 0.3f));
            }
        }
    }

    /// <summary>Shows a word in large letters while the player is ready to fight.</summary>
    public void Announce(string textKey) => Announce(textKey, null);

    private void Announce(string textKey, IPlayerCombat? attacker)
    {
        if (fightImage != null)
        {
            // An earlier banner may be waiting or fading; left alone it would hide the new word
            // too early.
            _banner?.Stop();
            Host.Tweens.Kill(fightImage);
            fightWord?.Bind(textKey);
            fightImage.Object.SetActive(true);
            fightImage.Alpha = 1f;
            _banner = fightImage.Run(FadeBanner(fightImage, attacker));
        }
    }

    private void ShowCombatUI(bool hasBanner)
    {
        combatCanvas?.SetActive(true);
        ResetCombo();
        fightImage?.Object.SetActive(false);
        if (hasBanner)
        {
            Announce(Beginning, _players.PlayerManager?.Combat);
        }
    }

    /// <param name="attacker">His first blow ends it: nothing may hide that.</param>
    private static IEnumerator FadeBanner(Group banner, IPlayerCombat? attacker)
    {
        banner.Transform.ScaleTo(1f, 0.35f).From(Vector3.Zero).WithEase(EaseKind.OutBack);
        float fade = BannerFade;
        double end = banner.Time.Now + BannerSeconds;
        while (banner.Time.Now < end)
        {
            // Untouched, the word stays 1.2 seconds and fades for 0.5. A blow ends the wait at
            // once and shortens the fade to 0.1.
            if (attacker is { CurrentState: PlayerState.Attacking })
            {
                fade = BannerFade * 0.2f;
                break;
            }

            yield return null;
        }

        banner.FadeTo(0f, fade);
        yield return Wait.Seconds(fade);
        banner.Object.SetActive(false);
    }

    private void HideCombatUI()
    {
        // Cleared first, so that no alarm of this fight goes off after it.
        _comboReset?.Clear();
        ResetCombo();
        combatCanvas?.SetActive(false);
    }
}
