/*
 * Takes a code from the text field, by the button or by submitting, and passes it to
 * RedeemCodeManager. Both ways end in ProcessRedeemCode, which answers with a sound and a line of
 * text. OnFrame only keeps the hint about the keys up to date.
 */
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Core.Audio;
using Corvane.Game.Kiosk;

namespace Corvane.Game.UI.Goods;

/// <summary>The man in the kiosk, and the field for what is whispered to him.</summary>
public sealed class RedeemCodeUI : Component
{
    private const float No = 8f, NoTime = 0.18f;

    public TextInput? codeInputField;
    public Button? enterButton;
    public Label? answerText;

    /// <summary>What the keys do, which is something else while a gamepad writes.</summary>
    public Label? keysText;

    [Inject] private AudioManager _audio = null!;
    [Inject] private UserInterface _interface = null!;
    [Inject] private RedeemCodeManager _codes = null!;

    private bool _isTurning;

    protected override void OnWake()
    {
        enterButton?.Clicked.Add(() => ProcessRedeemCode(codeInputField?.Text ?? ""));
        codeInputField?.Submitted.Add(ProcessRedeemCode);
    }

    protected override void OnFrame()
    {
        bool isTurning = codeInputField is { IsWriting: true } && _interface.Actions.Scheme == InputScheme.Gamepad;
        // The label is bound only when the state flips, not in each frame.
        if (isTurning != _isTurning)
        {
            _isTurning = isTurning;
            keysText?.Bind(isTurning ? "KEYS_LETTERS" : "KEYS_KIOSK");
        }
    }

    private void ProcessRedeemCode(string code)
    {
        // Anything but null means that the code was accepted.
        if (_codes.RedeemCode(code) != null)
        {
            _audio.PlaySFX("Coin");
            codeInputField?.SetSilently("");
            answerText?.Bind("KIOSK_CODES_TEXT");
            return;
        }

        _audio.PlaySFX("Wrong");
        codeInputField?.Transform.Shake(No, NoTime);
        // The first reason that fits is told: blank input, then a code that was used before, and
        // only then an unknown one. Spaces round the code are cut off for the second check.
        answerText?.Bind(string.IsNullOrWhiteSpace(code) ? "REDEEM_INVALID_INPUT" : _codes.IsCodeRedeemed(code.Trim()) ? "REDEEM_USED_CODE" : "REDEEM_INVALID_CODE");
    }
}
