/*
 * Checks that CensorText puts one star for each letter of a swear word, in capitals or not (nine
 * for "BANGSAAAT"), and leaves words like "Dickens" that merely contain one.
 */
using Corvane.Game.Talk;

namespace Corvane.Game.Tests.Talk;

public sealed class CensorshipTests
{
    [Theory]
    [InlineData("Damn, that was close.", "****, that was close.")]
    [InlineData("BANGSAAAT! Goblok lu, anjing gue lapar.", "*********! ****** lu, anjing gue lapar.")]
    [InlineData("Asuransi, babysitter, Dickens.", "Asuransi, babysitter, Dickens.")]
    [InlineData("shit,shit", "****,****")]
    [InlineData("", "")]
    public void Swear_words_are_covered_and_nothing_else(string line, string shown) => Assert.Equal(shown, CensorshipSystem.CensorText(line));
}
