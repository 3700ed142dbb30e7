/*
 * Draws one cell of the character grid and reports a click on it. Initialize fills the cell in one
 * go from what the grid hands over: whom it stands for, portrait, level or lock, and the callback
 * for the button.
 */
using System.Globalization;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Characters;

namespace Corvane.Game.UI.Menus;

/// <summary>Somebody who can be played, in a row of others; whoever isn't there yet stays a grey shape.</summary>
public sealed class CharacterButton : Component
{
    public Portrait? characterImage;
    public Label? levelText;

    private Button? _button;

    public CharacterBaseStats? Character { get; private set; }

    public bool IsLocked { get; private set; }

    public bool IsChosen
    {
        set
        {
            if (_button != null)
            {
                _button.IsChosen = value;
            }
        }
    }

    public void Initialize(CharacterBaseStats? character, Action<CharacterBaseStats> onSelect, bool isLocked, int level)
    {
        (Character, IsLocked, _button) = (character, isLocked, Object.Get<Button>());
        if (characterImage != null)
        {
            characterImage.Person = character?.characterSprite ?? "";
            characterImage.Backing = character?.backgroundColor ?? Color.White;
            characterImage.Grey = isLocked ? 1f : 0f;
        }

        // Emptiness is asked before the lock, since the grid passes an empty cell as locked too;
        // it gets no text rather than a lock.
        levelText?.Text = character == null ? "" : isLocked ? "<sprite name=\"lock\">" : level.ToString(CultureInfo.InvariantCulture);

        if (_button != null)
        {
            _button.Interactable = character != null && !isLocked;
            // Each call adds one more handler, so a cell is initialized once; a second call would
            // report a click twice.
            _button.Clicked.Add(() => onSelect(character!));
        }
    }
}
